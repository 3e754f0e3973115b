import { useTranslation } from 'react-i18next';
import { AppVersion } from './AppVersion.tsx';

/** Fills the window until it is known who is signed in. */
export function Splash() {
  const { t } = useTranslation('common');
  return (
    <main aria-busy="true" className="flex min-h-screen flex-col items-center justify-center gap-3">
      <div className="h-12 w-12 animate-pulse rounded-xl bg-primary-100" />
      <p className="text-sm text-neutral-600">{t('app.loading')}</p>
      <AppVersion />
    </main>
  );
}
