import { CORRECTION_REASON_LABELS } from '@morvela/contract/attendance';
import { zodResolver } from '@hookform/resolvers/zod';
import { InputTextArea } from '@morvela/ui';
import { PencilLine } from 'lucide-react';
import { useForm } from 'react-hook-form';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { ChoiceSelect } from '../../widgets/ChoiceSelect.tsx';
import { DayPicker } from '../../widgets/DayPicker.tsx';
import { initialCorrectionDate, todayKey } from '../dayKeys.ts';
import { useCreateCorrectionMutation, useGetCorrectionReasonsQuery } from '../hrmsApi.ts';
import { TimeOfDayInput } from '../kit/TimeOfDayInput.tsx';
import { useRecheck } from '../useRecheck.ts';
import { correctionSchema, toCorrection } from './correctionForm.ts';

const STATUSES = [
  { value: 'WORK_FROM_HOME', label: 'Work from home' },
  { value: 'FIELD_WORK', label: 'Field work' },
  { value: 'HALF_DAY', label: 'Half day' },
  { value: 'PRESENT', label: 'Present' },
];

type Props = {
  open: boolean;
  onClose: () => void;
  /** The day that was clicked. */
  defaultDate?: string;
};

/** Asks the manager to put a day right. */
export const CorrectionModal = freshAtOpening<Props>(({ open, onClose, isShown, defaultDate }) => {
  const { data: reasons = [], isError, refetch } = useGetCorrectionReasonsQuery();
  const [createCorrection] = useCreateCorrectionMutation();
  const { error, fail, clearError } = useFailure(isShown);
  const form = useForm({
    resolver: zodResolver(correctionSchema),
    mode: 'onChange',
    defaultValues: {
      date: initialCorrectionDate(defaultDate),
      checkIn: '',
      checkOut: '',
      status: '',
      reasonCategory: '',
      reason: '',
    },
  });
  useRecheck(form);
  const { control, formState } = form;

  const submit = form.handleSubmit(async values => {
    clearError();
    const answer = await createCorrection(toCorrection(values));
    if (answer.error) fail(apiErrorMessage(answer.error, 'Could not submit the correction request.'));
    else onClose();
  });

  return (
    <FormModal
      open={open}
      onClose={onClose}
      icon={<PencilLine />}
      title="Request an attendance correction"
      width={560}
      error={error}
      onErrorClose={clearError}
      onSubmit={submit}
      isSubmitting={formState.isSubmitting}
      submitLabel="Submit request"
      cancelLabel="Cancel"
    >
      <div className="grid gap-4 md:grid-cols-2">
        <ControlledField
          control={control}
          name="date"
          label="Date to correct"
          required
          className="md:col-span-2"
        >
          {field => <DayPicker {...field} lastDay={todayKey()} />}
        </ControlledField>
        <ControlledField control={control} name="checkIn" label="Check-in time">
          {field => (
            <TimeOfDayInput {...field} onChange={time => time !== field.value && field.onChange(time)} />
          )}
        </ControlledField>
        <ControlledField control={control} name="checkOut" label="Check-out time">
          {field => (
            <TimeOfDayInput {...field} onChange={time => time !== field.value && field.onChange(time)} />
          )}
        </ControlledField>
        <ControlledField control={control} name="status" label="Status to apply" className="md:col-span-2">
          {field => (
            <ChoiceSelect
              {...field}
              emptyLabel="Leave blank to let the system decide from the times"
              options={STATUSES}
            />
          )}
        </ControlledField>
        <ControlledField
          control={control}
          name="reasonCategory"
          label="Reason type"
          className="md:col-span-2"
        >
          {field => (
            <ChoiceSelect
              {...field}
              emptyLabel="Choose the closest match"
              options={reasons.map(value => ({ value, label: CORRECTION_REASON_LABELS[value] ?? value }))}
              askAgain={isError ? refetch : undefined}
            />
          )}
        </ControlledField>
        <ControlledField
          control={control}
          name="reason"
          label="Explanation"
          required
          className="md:col-span-2"
        >
          {field => (
            <InputTextArea
              {...field}
              rows={3}
              maxLength={1000}
              showCount
              placeholder="What happened, and what should the record say? (Minimum 50 characters)"
            />
          )}
        </ControlledField>
        <p className="m-0 mt-2 text-xs text-neutral-500 md:col-span-2">
          Your manager reviews this request. Both the original and the corrected values stay in the audit
          trail.
        </p>
      </div>
    </FormModal>
  );
});
