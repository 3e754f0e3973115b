import { type CreateTaskBody, TASK_PRIORITIES, type TaskCategory } from '@morvela/contract/tasks';
import type { TFunction } from 'i18next';
import { z } from 'zod';
import { isFutureDate } from '../../formatters/dates.ts';
import { defaultPriceOverrideValues, parseOverrideAmount } from '../billing/priceOverride.ts';
import { decodeRateKey } from '../billing/rateKeys.ts';
import { taskFormShape, type TaskFormValues, toDueInstant, validateBilling } from '../form/taskFormValues.ts';

export type TaskCreateFormValues = TaskFormValues;
export type TaskCreatePayload = CreateTaskBody;

/** What is known of the task before anybody types. */
export type CreateTaskPrefill = {
  title?: string;
  description?: string;
  /** In any case. */
  priority?: string;
  category?: string;
  /** A day key. */
  dueDate?: string;
  clientId?: string;
};

export const newTaskSchema = (t: TFunction<'taskTriage'>) => {
  const shape = taskFormShape(t);
  return z
    .object({
      ...shape,
      category: shape.category.min(1, t('validation.categoryRequired')),
      financialYear: shape.financialYear.min(1, t('validation.fyRequired')),
      clientId: shape.clientId.min(1, t('validation.clientRequired')),
      assignedToUserId: shape.assignedToUserId.min(1, t('validation.assigneeRequired')),
      dueDate: shape.dueDate
        .min(1, t('validation.dueDateRequired'))
        .refine(isFutureDate, t('validation.dueDateFuture')),
    })
    .superRefine((values, context) => validateBilling(values, context, t));
};

export const toNewTaskValues = (prefill: CreateTaskPrefill = {}): TaskCreateFormValues => ({
  title: prefill.title ?? '',
  description: prefill.description ?? '',
  category: prefill.category ?? '',
  financialYear: '',
  priority: TASK_PRIORITIES.find(priority => priority === prefill.priority?.toUpperCase()) ?? 'MEDIUM',
  clientId: prefill.clientId ?? '',
  assignedToUserId: '',
  dueDate: prefill.dueDate ?? '',
  rateKey: '',
  isUdinApplicable: false,
  isChargeable: true,
  ...defaultPriceOverrideValues,
});

/** What is empty is left out. */
export const toNewTask = (
  values: TaskCreateFormValues,
  origin: Pick<TaskCreatePayload, 'source' | 'sourceRef'>,
): TaskCreatePayload => ({
  title: values.title,
  description: values.description || undefined,
  category: (values.category as TaskCategory) || undefined,
  financialYear: values.financialYear || undefined,
  priority: values.priority,
  clientId: values.clientId || undefined,
  assignedToUserId: values.assignedToUserId || undefined,
  dueDate: values.dueDate ? toDueInstant(values.dueDate) : undefined,
  isUdinApplicable: values.isUdinApplicable,
  isChargeable: values.isChargeable,
  ...(values.isChargeable && decodeRateKey(values.rateKey)),
  ...(values.isChargeable &&
    values.overrideEnabled && {
      priceOverrideAmount: parseOverrideAmount(values.overrideAmount),
      priceOverrideReason: values.overrideReason.trim(),
    }),
  ...origin,
});
