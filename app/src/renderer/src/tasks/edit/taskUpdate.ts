import type { TaskCategory, UpdateTaskBody } from '@morvela/contract/tasks';
import type { TFunction } from 'i18next';
import { z } from 'zod';
import { parseOverrideAmount } from '../billing/priceOverride.ts';
import { decodeRateKey, keyFromTask } from '../billing/rateKeys.ts';
import { taskFormShape, type TaskFormValues, toDueInstant, validateBilling } from '../form/taskFormValues.ts';
import { mapFrontendPriority } from '../taskPriority.ts';
import type { TaskDetail } from '../taskRecords.ts';

export type TaskEditFormValues = TaskFormValues;
export type TaskUpdatePayload = UpdateTaskBody;

export const editedTaskSchema = (t: TFunction<'taskTriage'>, lacksService: boolean) =>
  z
    .object(taskFormShape(t))
    .superRefine((values, context) => validateBilling(values, context, t, lacksService));

const toDueDay = (instant: string | null | undefined) => {
  const time = new Date(instant ?? '');
  return Number.isNaN(time.getTime()) ? '' : time.toISOString().slice(0, 10);
};

export const toFormValues = (task: TaskDetail): TaskEditFormValues => {
  const isOverridden = task.rateOriginalAmount != null;
  return {
    title: task.title,
    description: task.description ?? '',
    category: task.categoryCode ?? '',
    financialYear: task.financialYear ?? '',
    priority: mapFrontendPriority(task.priority),
    clientId: task.clientId ?? '',
    assignedToUserId: task.assignedToUserId ?? '',
    dueDate: toDueDay(task.dueDate),
    rateKey: keyFromTask(task),
    isUdinApplicable: task.isUdinApplicable ?? false,
    isChargeable: task.chargeable,
    overrideEnabled: isOverridden,
    overrideAmount: isOverridden ? String(task.rateAmount ?? '') : '',
    overrideReason: task.rateOverrideReason ?? '',
  };
};

/** Only what the form changed; null takes a value back. */
export const toTaskUpdate = (values: TaskEditFormValues, initial: TaskEditFormValues): TaskUpdatePayload => {
  const changed = <Value>(name: keyof TaskEditFormValues, value: Value) =>
    values[name] === initial[name] ? undefined : value;
  const changedText = (name: 'title' | 'description') =>
    values[name].trim() === initial[name].trim() ? undefined : values[name].trim();

  const update: TaskUpdatePayload = {
    title: changedText('title'),
    description: changedText('description'),
    category: changed('category', (values.category as TaskCategory) || null),
    financialYear: changed('financialYear', values.financialYear || null),
    priority: changed('priority', values.priority),
    clientId: changed('clientId', values.clientId || null),
    assignedToUserId: changed('assignedToUserId', values.assignedToUserId || null),
    dueDate: changed('dueDate', values.dueDate ? toDueInstant(values.dueDate) : null),
    isUdinApplicable: changed('isUdinApplicable', values.isUdinApplicable),
    isChargeable: changed('isChargeable', values.isChargeable),
    ...toPriceUpdate(values, initial),
  };
  return Object.fromEntries(Object.entries(update).filter(([, value]) => value !== undefined));
};

const billedService = ({ isChargeable, rateKey }: TaskEditFormValues) =>
  isChargeable ? decodeRateKey(rateKey) : {};

const toPriceUpdate = (values: TaskEditFormValues, initial: TaskEditFormValues): TaskUpdatePayload => {
  const service = billedService(values);
  const earlier = billedService(initial);
  const changedId = (name: 'rateCardId' | 'globalRateCardId') =>
    service[name] === earlier[name] ? undefined : (service[name] ?? null);
  const ids = {
    rateCardId: changedId('rateCardId'),
    globalRateCardId: changedId('globalRateCardId'),
  };
  const isOtherService = ids.rateCardId !== undefined || ids.globalRateCardId !== undefined;

  if (values.isChargeable && values.overrideEnabled) {
    const isSameOverride =
      initial.overrideEnabled &&
      values.overrideAmount === initial.overrideAmount &&
      values.overrideReason.trim() === initial.overrideReason.trim();
    if (isSameOverride && !isOtherService) return ids;
    return {
      ...ids,
      priceOverrideAmount: parseOverrideAmount(values.overrideAmount),
      priceOverrideReason: values.overrideReason.trim(),
    };
  }
  // Another service leaves the old override behind by itself.
  return initial.overrideEnabled && !isOtherService ? { ...ids, priceOverrideAmount: null } : ids;
};
