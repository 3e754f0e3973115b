import type { TaskPriority } from '@morvela/contract/tasks';
import type { PriorityLevel, StatusTone } from '@morvela/ui';

export const PRIORITY_LABEL: Readonly<Record<PriorityLevel, string>> = {
  critical: 'Critical',
  high: 'High',
  medium: 'Medium',
  low: 'Low',
};

export const PRIORITY_INTENT: Readonly<Record<PriorityLevel, StatusTone>> = {
  critical: 'danger',
  high: 'attention',
  medium: 'warning',
  low: 'success',
};

const LEVELS: Readonly<Record<string, PriorityLevel>> = {
  CRITICAL: 'critical',
  HIGH: 'high',
  MEDIUM: 'medium',
  LOW: 'low',
};

const SERVER_PRIORITY: Readonly<Record<PriorityLevel, TaskPriority>> = {
  critical: 'CRITICAL',
  high: 'HIGH',
  medium: 'MEDIUM',
  low: 'LOW',
};

export const mapBackendPriority = (priority?: string): PriorityLevel => LEVELS[priority ?? ''] ?? 'medium';

export const mapFrontendPriority = (level: PriorityLevel): TaskPriority => SERVER_PRIORITY[level] ?? 'MEDIUM';
