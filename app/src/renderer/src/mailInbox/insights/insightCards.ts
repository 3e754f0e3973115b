import type { MessageInsights, TriageDecision } from '@morvela/contract/inbox';
import type { StatusTone } from '@morvela/ui';

const SKIP_HEADLINES: Partial<Record<string, string>> = {
  SKIPPED_TIER1: 'Filtered out as an automated or trivial message',
  SKIPPED_LLM: 'Judged not to need a task',
  SKIPPED_LOW_CONF: 'Not sure this needs a task',
  ERROR: 'Could not be checked automatically',
};
const FALLBACK_HEADLINE = 'No task was created automatically';

export const describeAiSkip = ({ decision, reason, confidence }: TriageDecision) => ({
  headline: SKIP_HEADLINES[decision] ?? FALLBACK_HEADLINE,
  reason: reason?.trim() || undefined,
  percent: Number.isFinite(confidence) ? Math.round(Math.min(1, Math.max(0, confidence!)) * 100) : undefined,
});

const order = ['LOW', 'MEDIUM', 'HIGH', 'CRITICAL'] as const;
export type Risk = (typeof order)[number];

export type InsightCard = { label: string; tone: StatusTone };

export const riskCards: Readonly<Record<Risk, InsightCard>> = {
  CRITICAL: { label: 'Critical', tone: 'danger' },
  HIGH: { label: 'High', tone: 'attention' },
  MEDIUM: { label: 'Medium', tone: 'warning' },
  LOW: { label: 'Low', tone: 'neutral' },
};

export const riskOf = (value: string | undefined): Risk | undefined =>
  order.find(level => level === value?.toUpperCase());

type TaskFigures = { priority?: string; dueDate?: string | null };

/** The task that was made from a message knows the day better, and a risk that either of them sees counts. */
export const cardInputs = (task: TaskFigures | undefined, insights: MessageInsights) => {
  const levels = new Set([riskOf(task?.priority), riskOf(insights.risk_level)]);
  return {
    dueDate: task?.dueDate || insights.deadline?.date,
    risk: order.findLast(level => levels.has(level)),
  };
};

export const timeRemainingCard = (days: number): InsightCard => {
  if (days < 0) return { label: `${-days} ${days === -1 ? 'day' : 'days'} overdue`, tone: 'danger' };
  if (days === 0) return { label: 'Due today', tone: 'attention' };
  return days === 1
    ? { label: '1 day left', tone: 'attention' }
    : { label: `${days} days left`, tone: 'neutral' };
};

export const penaltySources: Partial<Record<string, string>> = {
  email: 'Stated in the email',
  calendar: 'Compliance calendar',
  register: 'Risk register',
  search: 'Web search, verify before relying on it',
};
