import { CircleCheck, ShieldCheck, Sparkles } from 'lucide-react';
import { useId, useState } from 'react';
import { authTexts } from '../../locales/enAuth.ts';
import { AppVersion } from '../../window/AppVersion.tsx';
import { EnvBadge } from '../../window/EnvBadge.tsx';
import { MorvelaIcon, MorvelaWordmark } from '../../window/MorvelaLogo.tsx';
import { WindowDragStrip } from '../../window/WindowDragStrip.tsx';
import { ForgotPasswordForm } from './ForgotPasswordForm.tsx';
import { LoginForm } from './LoginForm.tsx';
import './loginPage.css';

const Hero = () => {
  const { t } = authTexts;
  return (
    <section aria-label={t('login.heroLabel')} className="login-hero">
      <div className="flex items-center gap-3">
        <MorvelaIcon className="size-9 rounded-[10px] ring-1 ring-white/25" />
        <MorvelaWordmark className="h-5" />
        <AppVersion className="text-xs text-white/60" />
        <EnvBadge />
      </div>
      <div className="login-hero__promise">
        <p className="flex items-center gap-2 text-sm font-semibold tracking-widest text-primary-200 uppercase max-md:hidden">
          <Sparkles size={14} aria-hidden />
          {t('login.eyebrow')}
        </p>
        <h1 className="login-hero__title">{t('login.heroTitle')}</h1>
        <p className="max-w-[46ch] text-md text-white/75 max-md:hidden">{t('login.heroSubtitle')}</p>
      </div>
      <ul className="max-md:hidden">
        <li className="flex items-center gap-2.5 text-base text-white/90">
          <CircleCheck size={18} aria-hidden className="shrink-0 text-primary-300" />
          {t('login.checkOne')}
        </li>
      </ul>
    </section>
  );
};

export const LoginPage = () => {
  const { t } = authTexts;
  const titleId = useId();
  const [mode, setMode] = useState<'signin' | 'forgot'>('signin');
  const texts = mode === 'signin' ? 'login' : 'forgot';
  return (
    <main className="login-page">
      <WindowDragStrip />
      <Hero />
      <section aria-labelledby={titleId} className="login-card">
        <p className="mb-5 inline-flex items-center gap-1.5 rounded-full bg-primary-50 px-2.5 py-1 text-xs font-medium text-primary-700">
          <ShieldCheck size={13} aria-hidden />
          {t('login.secureBadge')}
        </p>
        <h2 id={titleId} className="text-2xl font-semibold tracking-tight text-neutral-900">
          {t(`${texts}.title`)}
        </h2>
        <p className="mt-1 mb-6 text-base text-neutral-500">{t(`${texts}.subtitle`)}</p>
        {mode === 'signin' ? (
          <LoginForm onForgotPassword={() => setMode('forgot')} />
        ) : (
          <ForgotPasswordForm onBack={() => setMode('signin')} />
        )}
      </section>
    </main>
  );
};
