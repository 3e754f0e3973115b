import type { TaskCategory } from '@morvela/contract/tasks';

export const TASK_CATEGORY_LABELS: Readonly<Record<TaskCategory, string>> = {
  GST: 'GST',
  TDS: 'TDS',
  INCOME_TAX: 'Income Tax',
  MCA: 'MCA / ROC',
  LABOUR: 'Labour',
  NOTICE: 'Notice Response',
  OTHER: 'Other',
};

export const TASK_CATEGORY_OPTIONS = Object.entries(TASK_CATEGORY_LABELS).map(([value, label]) => ({
  value: value as TaskCategory,
  label,
}));

/** A category that the screens don't know yet shows its code. */
export const taskCategoryLabel = (code?: string | null): string =>
  code ? ((TASK_CATEGORY_LABELS as Record<string, string>)[code] ?? code) : '-';
