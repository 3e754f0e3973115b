import { zodResolver } from '@hookform/resolvers/zod';
import { isStrongPassword, PASSWORD_MAX_LENGTH, PASSWORD_MIN_LENGTH } from '@morvela/contract/auth';
import type { TFunction } from 'i18next';
import { KeyRound, ShieldCheck } from 'lucide-react';
import { useEffect, useMemo, useState } from 'react';
import { useForm, useWatch } from 'react-hook-form';
import { useNavigate } from 'react-router';
import { z } from 'zod';
import { passwordChangeTexts } from '../../locales/enPasswordChange.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { StandaloneHeader } from '../../window/StandaloneHeader.tsx';
import { useAppDispatch, useAppSelector } from '../../store/storeHooks.ts';
import { FormField } from '../../forms/FormField.tsx';
import { useChangePasswordMutation, useLoginMutation } from '../authApi.ts';
import { enterSession } from '../enterSession.ts';
import { FormFailure } from '../FormFailure.tsx';
import { reauthenticateWithPassword } from '../identityProvider.ts';
import { PlainButton } from '../PlainButton.tsx';
import { PlainPasswordInput } from '../PlainPasswordInput.tsx';
import { SignedInPerson } from '../SignedInPerson.tsx';
import { getPasswordChangeError, isPasswordRejected } from './passwordChangeError.ts';
import { PasswordChecklist } from './PasswordChecklist.tsx';

const passwordChangeSchema = (t: TFunction<'passwordChange'>) =>
  z
    .object({
      newPassword: z
        .string()
        .refine(
          isStrongPassword,
          t('errors.passwordRequirements', { min: PASSWORD_MIN_LENGTH, max: PASSWORD_MAX_LENGTH }),
        ),
      confirmPassword: z.string(),
    })
    .refine(({ newPassword, confirmPassword }) => newPassword === confirmPassword, {
      path: ['confirmPassword'],
      error: t('errors.passwordsMustMatch'),
    });

const PasswordChangeForm = () => {
  const { t } = passwordChangeTexts;
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const email = useAppSelector(state => state.auth.user?.email);
  const [changePassword] = useChangePasswordMutation();
  const [login] = useLoginMutation();
  const [failure, setFailure] = useState('');
  const schema = useMemo(() => passwordChangeSchema(t), [t]);
  const { register, control, handleSubmit, formState, setError, setFocus, trigger, getValues } = useForm({
    resolver: zodResolver(schema),
    mode: 'onChange',
    defaultValues: { newPassword: '', confirmPassword: '' },
  });
  const { errors, isSubmitting } = formState;
  const newPassword = useWatch({ control, name: 'newPassword' });
  useEffect(() => setFocus('newPassword'), [setFocus]);

  const save = handleSubmit(async ({ newPassword }) => {
    setFailure('');
    if (!email) {
      setFailure(t('errors.sessionExpired'));
      return;
    }
    const change = await changePassword({ newPassword });
    if (change.error) {
      const message = getPasswordChangeError(change.error, t);
      if (isPasswordRejected(change.error)) setError('newPassword', { message }, { shouldFocus: true });
      else setFailure(message);
      return;
    }
    try {
      // The old sign-in ended with the old password.
      const idToken = await reauthenticateWithPassword(email, newPassword);
      await enterSession(dispatch, idToken, await login({ idToken }).unwrap());
      await navigate(NAV_PATHS.kyc, { replace: true });
    } catch (error) {
      setFailure(getPasswordChangeError(error, t));
    }
  });

  return (
    <form noValidate onSubmit={save} className="grid gap-5">
      {/* Password managers file the new password under this name. */}
      <input type="email" autoComplete="username" value={email ?? ''} readOnly hidden />
      <FormField label={t('fields.newPassword')} htmlFor="new-password" error={errors.newPassword?.message}>
        <PlainPasswordInput
          {...register('newPassword', {
            onChange: () => {
              if (getValues('confirmPassword')) void trigger('confirmPassword');
            },
          })}
          id="new-password"
          aria-invalid={Boolean(errors.newPassword)}
          aria-describedby="new-password-error new-password-rules"
          autoComplete="new-password"
        />
        <PasswordChecklist id="new-password-rules" password={newPassword} t={t} />
      </FormField>
      <FormField label={t('fields.confirmPassword')} error={errors.confirmPassword?.message}>
        <PlainPasswordInput {...register('confirmPassword')} autoComplete="new-password" />
      </FormField>
      <FormFailure message={failure} />
      <PlainButton type="submit" loading={isSubmitting}>
        {t('submit')}
      </PlainButton>
    </form>
  );
};

export const PasswordChangePage = () => {
  const { t } = passwordChangeTexts;
  return (
    <div className="flex min-h-screen flex-col">
      <StandaloneHeader>
        <SignedInPerson />
      </StandaloneHeader>
      <main className="grid flex-1 place-items-center p-4">
        <section className="w-full max-w-[560px] rounded-xl border bg-surface-card px-8 py-6 shadow-lg">
          <p className="inline-flex items-center gap-1.5 rounded-full bg-primary-50 px-2.5 py-1 text-xs font-medium text-primary-700">
            <ShieldCheck size={13} aria-hidden />
            {t('badge')}
          </p>
          <div className="mt-4 mb-6 flex gap-4">
            <span className="grid size-12 shrink-0 place-items-center rounded-xl bg-primary-50 text-primary-600">
              <KeyRound size={22} aria-hidden />
            </span>
            <div>
              <h1 className="text-2xl font-bold tracking-tight text-neutral-900">{t('title')}</h1>
              <p className="mt-1 text-base text-neutral-500">{t('subtitle')}</p>
            </div>
          </div>
          <PasswordChangeForm />
        </section>
      </main>
    </div>
  );
};
