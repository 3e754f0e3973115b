import { zodResolver } from '@hookform/resolvers/zod';
import { InputTextArea } from '@morvela/ui';
import { MessageSquareText } from 'lucide-react';
import { useForm } from 'react-hook-form';
import { z } from 'zod';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FormModal } from '../../forms/FormModal.tsx';
import { freshAtOpening } from '../../forms/freshAtOpening.tsx';
import { useFailure } from '../../forms/useFailure.ts';
import { apiErrorMessage, GENERIC_ERROR } from '../../requests/apiErrors.ts';

const note = z.object({ reason: z.string().trim() });
const reason = z.object({ reason: z.string().trim().min(1, 'A reason is required to continue.') });

type Props = {
  open: boolean;
  onClose: () => void;
  title: string;
  description?: string;
  label?: string;
  placeholder?: string;
  okText?: string;
  required?: boolean;
  danger?: boolean;
  /** Sends the decision with the trimmed text. The prompt closes by itself once that went well. */
  onConfirm: (reason: string) => Promise<{ error?: unknown }>;
};

/** Asks for the reason of a decision, or for a note, before it is sent. */
export const ReasonPromptModal = freshAtOpening<Props>(
  ({
    open,
    onClose,
    isShown,
    title,
    description,
    label = 'Reason',
    placeholder,
    okText = 'Confirm',
    required = false,
    danger = false,
    onConfirm,
  }) => {
    const { error, fail, clearError } = useFailure(isShown);
    const { control, handleSubmit, formState } = useForm({
      resolver: zodResolver(required ? reason : note),
      defaultValues: { reason: '' },
    });
    const submit = handleSubmit(async typed => {
      clearError();
      const answer = await onConfirm(typed.reason);
      if (answer.error) fail(apiErrorMessage(answer.error, GENERIC_ERROR));
      else onClose();
    });
    return (
      <FormModal
        open={open}
        onClose={onClose}
        icon={<MessageSquareText />}
        title={title}
        width={480}
        error={error}
        onErrorClose={clearError}
        onSubmit={submit}
        isSubmitting={formState.isSubmitting}
        isBlocked={formState.errors.reason !== undefined}
        submitLabel={okText}
        submitVariant={danger ? 'danger' : 'primary'}
        cancelLabel="Cancel"
      >
        {description && <p className="m-0 mb-4 text-[13px] text-neutral-600">{description}</p>}
        <ControlledField control={control} name="reason" label={label} required={required}>
          {field => <InputTextArea {...field} rows={3} placeholder={placeholder} />}
        </ControlledField>
      </FormModal>
    );
  },
);
