import { Input, InputTextArea, Select } from '@morvela/ui';
import { type ReactNode, useDeferredValue } from 'react';
import type { UseFormReturn } from 'react-hook-form';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FutureDatePicker } from '../../widgets/FutureDatePicker.tsx';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import { TASK_CATEGORY_OPTIONS } from '../taskCategories.ts';
import { mapFrontendPriority } from '../taskPriority.ts';
import type { TaskDetail } from '../taskRecords.ts';
import { AssigneeSelect } from './AssigneeSelect.tsx';
import { AssignmentExplanation } from './AssignmentExplanation.tsx';
import { BillingFields } from './BillingFields.tsx';
import { ChoiceSelect } from '../../widgets/ChoiceSelect.tsx';
import { ClientSelect } from '../../clients/ClientSelect.tsx';
import { DESCRIPTION_MAX, type TaskFormValues } from './taskFormValues.ts';
import { UdinFields } from './UdinFields.tsx';

const FINANCIAL_YEARS = ['FY 2027-28', 'FY 2026-27', 'FY 2025-26', 'FY 2024-25', 'FY 2023-24'].map(year => ({
  value: year,
  label: year,
}));

type Props = {
  form: UseFormReturn<TaskFormValues>;
  /** The task that is changed; a new one has none yet. */
  task?: TaskDetail;
  assignmentReason?: string;
  mayAssign?: boolean;
  clientAction?: ReactNode;
};

/** Everything that people write down about a task. */
export const TaskFields = ({ form, task, assignmentReason, mayAssign = true, clientAction }: Props) => {
  const { t } = taskTriageTexts;
  const { control } = form;
  const isNew = !task;
  // The lower half of the form follows when the upper one can be typed into.
  const isWhole = useDeferredValue(true, false);
  return (
    <div className="grid gap-4">
      <ControlledField control={control} name="title" label={t('fields.title.label')} required>
        {({ onBlur, ...field }) => (
          <Input
            {...field}
            placeholder={t(isNew ? 'fields.title.placeholder' : 'editModal.titlePlaceholder')}
            // Who passes through the empty field has not forgotten it yet.
            onBlur={() => field.value.trim() && onBlur()}
          />
        )}
      </ControlledField>
      <div className="grid grid-cols-2 gap-4">
        <ControlledField
          control={control}
          name="clientId"
          label={t('fields.client.label')}
          required={isNew}
          labelAction={clientAction}
        >
          {field => (
            <ClientSelect
              {...field}
              currentName={task?.client}
              emptyLabel={t(isNew ? 'options.selectClient' : 'options.none')}
            />
          )}
        </ControlledField>
        <ControlledField
          control={control}
          name="category"
          label={t('fields.category.label')}
          required={isNew}
        >
          {field => (
            <ChoiceSelect
              {...field}
              emptyLabel={t('options.selectCategory')}
              options={TASK_CATEGORY_OPTIONS}
            />
          )}
        </ControlledField>
      </div>
      <div className="grid grid-cols-3 gap-4">
        <ControlledField control={control} name="priority" label={t('fields.priority.label')}>
          {field => (
            <Select
              {...field}
              classNames={FORM_SELECT_POPUP}
              options={(['low', 'medium', 'high', 'critical'] as const).map(level => ({
                value: mapFrontendPriority(level),
                label: t(`priority.${level}`),
              }))}
            />
          )}
        </ControlledField>
        <ControlledField control={control} name="dueDate" label={t('fields.dueDate.label')} required={isNew}>
          {field => <FutureDatePicker {...field} />}
        </ControlledField>
        <ControlledField
          control={control}
          name="financialYear"
          label={t('fields.financialYear.label')}
          required={isNew}
        >
          {field => <ChoiceSelect {...field} emptyLabel={t('options.notSet')} options={FINANCIAL_YEARS} />}
        </ControlledField>
      </div>
      <ControlledField
        control={control}
        name="assignedToUserId"
        label={t('fields.assignTo.label')}
        required={isNew}
        // The explanation stands right behind the label.
        className="[&>div:first-child]:justify-start"
        labelAction={assignmentReason && <AssignmentExplanation reason={assignmentReason} />}
      >
        {field => (
          <AssigneeSelect
            {...field}
            disabled={!mayAssign}
            current={assigneeOf(task)}
            emptyLabel={t(isNew ? 'options.selectAssignee' : 'options.none')}
          />
        )}
      </ControlledField>
      <ControlledField
        control={control}
        name="description"
        label={t('fields.description.label')}
        // The count of characters hangs below the control.
        className="mb-4"
      >
        {field => (
          <InputTextArea
            {...field}
            rows={2}
            showCount
            maxLength={DESCRIPTION_MAX}
            placeholder={t(isNew ? 'fields.description.placeholder' : 'editModal.descriptionPlaceholder')}
          />
        )}
      </ControlledField>
      {isWhole && (
        <>
          <UdinFields control={control} hasUdin={Boolean(task?.udinNumber)} />
          <BillingFields form={form} task={task} growsAtClosure={isNew} />
        </>
      )}
    </div>
  );
};

const assigneeOf = (task: TaskDetail | undefined) =>
  task?.assignedToUserId ? { userId: task.assignedToUserId, name: task.assignment.assignee.name } : undefined;
