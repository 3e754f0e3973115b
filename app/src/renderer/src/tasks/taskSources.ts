import type { TaskSource } from '@morvela/contract/tasks';
import type { MessageSourceKind } from '@morvela/ui';

/** The chip that says where a task came from. */
export type TaskSourceMeta = { label: string; kind: MessageSourceKind };

/** As filters name them. */
export const TASK_SOURCE_LABELS: Readonly<Record<TaskSource, string>> = {
  MANUAL: 'Manual',
  CHAT: 'AI (Chat)',
  EMAIL: 'AI (Email)',
  WHATSAPP: 'AI (WhatsApp)',
  CALENDAR: 'AI (Calendar)',
  NOTICE: 'AI (Notice)',
  WEBHOOK: 'AI (System)',
  SYSTEM: 'System',
  CIRCLE: 'Morvela Circle',
};

export const TASK_SOURCE_META: Readonly<Record<TaskSource, TaskSourceMeta>> = {
  MANUAL: { label: 'Manual', kind: 'dm' },
  CHAT: { label: 'AI (Chat)', kind: 'dm' },
  EMAIL: { label: 'AI (Email)', kind: 'email' },
  WHATSAPP: { label: 'AI (WhatsApp)', kind: 'whatsapp' },
  CALENDAR: { label: 'AI (Calendar)', kind: 'circular' },
  NOTICE: { label: 'AI (Notice)', kind: 'circular' },
  WEBHOOK: { label: 'AI (System)', kind: 'dm' },
  SYSTEM: { label: 'System', kind: 'dm' },
  CIRCLE: { label: 'Circle', kind: 'dm' },
};

export const resolveTaskSource = (source?: string, isAiGenerated = false): TaskSourceMeta =>
  (TASK_SOURCE_META as Record<string, TaskSourceMeta>)[source ?? ''] ??
  TASK_SOURCE_META[isAiGenerated ? 'SYSTEM' : 'MANUAL'];
