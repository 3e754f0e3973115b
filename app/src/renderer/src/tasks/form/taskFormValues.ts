import { createTaskBody, TASK_PRIORITIES } from '@morvela/contract/tasks';
import type { TFunction } from 'i18next';
import { z } from 'zod';
import { priceOverrideShape, validatePriceOverride } from '../billing/priceOverride.ts';

export const DESCRIPTION_MAX = 2000;

/** The fields that a new task and a changed one share. An empty text is no choice. */
export const taskFormShape = (t: TFunction<'taskTriage'>) => ({
  title: createTaskBody.shape.title,
  description: z
    .string()
    .trim()
    .max(DESCRIPTION_MAX, t('validation.descriptionMax', 'Description must be under 2000 characters')),
  category: z.string(),
  financialYear: z.string(),
  priority: z.enum(TASK_PRIORITIES),
  clientId: z.string(),
  assignedToUserId: z.string(),
  /** A day key. */
  dueDate: z.string(),
  rateKey: z.string(),
  isUdinApplicable: z.boolean(),
  isChargeable: z.boolean(),
  ...priceOverrideShape,
});

export type TaskFormValues = z.infer<z.ZodObject<ReturnType<typeof taskFormShape>>>;

export const validateBilling = (
  values: TaskFormValues,
  context: z.RefinementCtx,
  t: TFunction<'taskTriage'>,
  /** For a task that was chargeable without a service before. */
  mayLackService = false,
) => {
  if (values.isChargeable && !values.rateKey && !mayLackService)
    context.addIssue({ code: 'custom', path: ['rateKey'], message: t('validation.serviceRequired') });
  validatePriceOverride(values, context, t);
};

/** The backend keeps a due day as its midnight in London. */
export const toDueInstant = (day: string) => `${day}T00:00:00.000Z`;
