import { zodResolver } from '@hookform/resolvers/zod';
import { type ButtonVariant, InputTextArea } from '@morvela/ui';
import type { ReactNode } from 'react';
import { useForm } from 'react-hook-form';
import type { z } from 'zod';
import { useToast } from '../../notices/useToast.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FormModal } from '../../forms/FormModal.tsx';
import { useFailure } from '../../forms/useFailure.ts';

type ReasonSchema = z.ZodType<{ reason: string }, { reason: string }>;

type Props = {
  open: boolean;
  onClose: () => void;
  isShown: () => boolean;
  icon: ReactNode;
  title: string;
  schema: ReasonSchema;
  label: string;
  placeholder: string;
  rows: number;
  required?: boolean;
  maxLength?: number;
  cancelLabel: string;
  submitLabel: string;
  submitVariant?: ButtonVariant;
  send: (reason: string) => Promise<{ error?: unknown }>;
  successText: string;
  failureText: string;
  onSuccess: () => void;
  /** What the reason is about. */
  children: ReactNode;
};

/** A step that somebody takes by saying why. */
export const ReasonModal = ({
  open,
  onClose,
  isShown,
  icon,
  title,
  schema,
  label,
  placeholder,
  rows,
  required = false,
  maxLength,
  cancelLabel,
  submitLabel,
  submitVariant,
  send,
  successText,
  failureText,
  onSuccess,
  children,
}: Props) => {
  const toast = useToast();
  const { error, fail, clearError } = useFailure(isShown);
  const { control, handleSubmit, formState } = useForm({
    resolver: zodResolver(schema),
    defaultValues: { reason: '' },
  });
  const submit = handleSubmit(async ({ reason }) => {
    clearError();
    const answer = await send(reason);
    if (answer.error) {
      console.error(failureText, answer.error);
      fail(apiErrorMessage(answer.error, failureText));
      return;
    }
    toast.success(successText);
    onSuccess();
    onClose();
  });

  return (
    <FormModal
      open={open}
      onClose={onClose}
      icon={icon}
      title={title}
      width={520}
      error={error}
      onErrorClose={clearError}
      onSubmit={submit}
      isSubmitting={formState.isSubmitting}
      submitLabel={submitLabel}
      submitVariant={submitVariant}
      cancelLabel={cancelLabel}
    >
      <div className="grid gap-4">
        {children}
        <ControlledField control={control} name="reason" label={label} required={required}>
          {field => <InputTextArea {...field} rows={rows} maxLength={maxLength} placeholder={placeholder} />}
        </ControlledField>
      </div>
    </FormModal>
  );
};
