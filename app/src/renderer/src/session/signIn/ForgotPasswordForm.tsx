import { zodResolver } from '@hookform/resolvers/zod';
import { ArrowLeft, MailCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { authTexts } from '../../locales/enAuth.ts';
import type { ApiError } from '../../requests/apiErrors.ts';
import { FormField } from '../../forms/FormField.tsx';
import { useForgotPasswordMutation } from '../authApi.ts';
import { PlainButton } from '../PlainButton.tsx';
import { PlainInput } from '../PlainInput.tsx';
import { FormFailure } from '../FormFailure.tsx';
import { forgotSchema, type ForgotValues } from './signInSchemas.ts';
import { TextButton } from './TextButton.tsx';

/** Whoever can't see that the form has gone hears what stands in its place. */
const focus = (element: HTMLElement | null) => element?.focus();

export const ForgotPasswordForm = ({ onBack }: { onBack: () => void }) => {
  const { t } = authTexts;
  const [requestLink, { isLoading, error }] = useForgotPasswordMutation();
  const [sentTo, setSentTo] = useState('');
  const { register, handleSubmit, formState, setFocus } = useForm<ForgotValues>({
    resolver: zodResolver(forgotSchema),
    mode: 'onBlur',
    defaultValues: { email: '' },
  });

  useEffect(() => setFocus('email'), [setFocus]);

  const sendLink = async (email: string) => {
    const answer = await requestLink({ email });
    if (!answer.error) setSentTo(email);
  };

  const back = (
    <TextButton className="justify-self-center" onClick={onBack}>
      <ArrowLeft size={14} aria-hidden />
      {t('forgot.back')}
    </TextButton>
  );

  if (sentTo) {
    return (
      <div className="grid gap-4">
        <div className="grid justify-items-center gap-2 text-center">
          <span className="grid size-12 place-items-center rounded-xl bg-primary-50 text-primary-600">
            <MailCheck size={22} aria-hidden />
          </span>
          <h3 ref={focus} tabIndex={-1} className="text-lg font-semibold text-neutral-900 outline-none">
            {t('forgot.successTitle')}
          </h3>
          <p className="text-base text-neutral-600">{t('forgot.successBody', { email: sentTo })}</p>
          <p className="text-sm text-neutral-500">{t('forgot.successHint')}</p>
        </div>
        <PlainButton variant="secondary" loading={isLoading} onClick={() => void sendLink(sentTo)}>
          {t('forgot.resend')}
        </PlainButton>
        {back}
      </div>
    );
  }

  const isTooOften = (error as ApiError | undefined)?.status === 429;
  return (
    <form
      noValidate
      onSubmit={handleSubmit(({ email }) => sendLink(email.toLowerCase()))}
      className="grid gap-4"
    >
      <FormField label={t('forgot.email')} error={formState.errors.email && t('forgot.emailInvalid')}>
        <PlainInput {...register('email')} type="email" autoComplete="username" placeholder="name@firm.in" />
      </FormField>
      <FormFailure message={error ? t(isTooOften ? 'forgot.errorRateLimit' : 'forgot.error') : ''} />
      <PlainButton type="submit" loading={isLoading}>
        {t('forgot.submit')}
      </PlainButton>
      {back}
    </form>
  );
};
