import { zodResolver } from '@hookform/resolvers/zod';
import { signInWithEmailAndPassword } from 'firebase/auth';
import { useEffect, useState } from 'react';
import { useForm } from 'react-hook-form';
import { authTexts } from '../../locales/enAuth.ts';
import { GOOGLE_SIGN_IN_CANCELLED } from '../../../../shared/googleSignIn.ts';
import { useAppDispatch } from '../../store/storeHooks.ts';
import { FormField } from '../../forms/FormField.tsx';
import { stayInField } from '../../forms/stayInField.ts';
import { useLoginMutation } from '../authApi.ts';
import { enterSession } from '../enterSession.ts';
import { getFirebaseAuth, signInWithGoogleDesktop, signOutFirebase } from '../identityProvider.ts';
import { assertHasActiveFirm, NoActiveFirmError } from '../NoActiveFirmError.ts';
import { PlainButton } from '../PlainButton.tsx';
import { PlainInput } from '../PlainInput.tsx';
import { PlainPasswordInput } from '../PlainPasswordInput.tsx';
import { FormFailure } from '../FormFailure.tsx';
import { GoogleSignInButton } from './GoogleSignInButton.tsx';
import { getLoginErrorMessage } from './loginErrorMessage.ts';
import { loginSchema, type LoginValues } from './signInSchemas.ts';
import { TextButton } from './TextButton.tsx';

const wasCancelled = (error: unknown) => error instanceof Error && error.message === GOOGLE_SIGN_IN_CANCELLED;

export const LoginForm = ({ onForgotPassword }: { onForgotPassword?: () => void }) => {
  const { t } = authTexts;
  const dispatch = useAppDispatch();
  const [login] = useLoginMutation();
  const [failure, setFailure] = useState('');
  const [isWaitingForGoogle, setIsWaitingForGoogle] = useState(false);
  const { register, handleSubmit, formState, setFocus } = useForm<LoginValues>({
    resolver: zodResolver(loginSchema),
    mode: 'onBlur',
    defaultValues: { email: '', password: '' },
  });
  const { errors, isSubmitting } = formState;
  useEffect(() => setFocus('email'), [setFocus]);

  const enterWith = async (idToken: string) => {
    const user = await login({ idToken }).unwrap();
    assertHasActiveFirm(user);
    await enterSession(dispatch, idToken, user);
  };

  const signIn = handleSubmit(async ({ email, password }) => {
    setFailure('');
    try {
      const { user } = await signInWithEmailAndPassword(getFirebaseAuth(), email.toLowerCase(), password);
      await enterWith(await user.getIdToken());
    } catch (error) {
      if (error instanceof NoActiveFirmError) await signOutFirebase();
      setFailure(getLoginErrorMessage(error));
    }
  });

  const signInWithGoogle = async () => {
    setFailure('');
    setIsWaitingForGoogle(true);
    try {
      await enterWith(await signInWithGoogleDesktop());
    } catch (error) {
      if (!wasCancelled(error)) {
        await signOutFirebase();
        setFailure(getLoginErrorMessage(error));
      }
    } finally {
      setIsWaitingForGoogle(false);
    }
  };

  return (
    <form noValidate onSubmit={signIn} className="grid gap-4">
      <FormField label={t('login.email')} error={errors.email && t('login.emailInvalid')}>
        <PlainInput {...register('email')} type="email" autoComplete="username" />
      </FormField>
      <div className="grid gap-2">
        <FormField label={t('login.password')} error={errors.password && t('login.passwordInvalid')}>
          <PlainPasswordInput {...register('password')} autoComplete="current-password" />
        </FormField>
        {onForgotPassword && (
          <TextButton className="justify-self-end" onMouseDown={stayInField} onClick={onForgotPassword}>
            {t('login.forgotLink')}
          </TextButton>
        )}
      </div>
      <FormFailure message={failure} />
      <PlainButton
        type="submit"
        loading={isSubmitting}
        disabled={isWaitingForGoogle}
        onMouseDown={stayInField}
      >
        {t('login.submit')}
      </PlainButton>
      <p className="flex items-center gap-3 text-sm text-neutral-500 before:h-px before:flex-1 before:bg-border-default after:h-px after:flex-1 after:bg-border-default">
        {t('login.or')}
      </p>
      <GoogleSignInButton
        label={t(isWaitingForGoogle ? 'login.googleWaiting' : 'login.google')}
        loading={isWaitingForGoogle}
        disabled={isSubmitting}
        onMouseDown={stayInField}
        onClick={signInWithGoogle}
      />
      {isWaitingForGoogle && (
        <TextButton
          className="justify-self-center"
          onClick={() => void window.api?.auth?.cancelGoogleSignIn?.()}
        >
          {t('login.googleCancel')}
        </TextButton>
      )}
    </form>
  );
};
