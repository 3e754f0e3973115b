import { Alert, Button, Card } from '@morvela/ui';
import { ShieldCheck } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { onboardingTexts } from '../locales/enOnboarding.ts';
import { SignedInPerson } from '../session/SignedInPerson.tsx';
import { ControlKit } from '../theme/ControlKit.tsx';
import { StandaloneHeader } from '../window/StandaloneHeader.tsx';
import { KycFields } from './kyc/KycFields.tsx';
import { useKycForm } from './kyc/useKycForm.ts';

const WRONG_CONTROL = 'input[aria-invalid="true"], [aria-invalid="true"] input';

/** What a new firm has to tell before anything else opens. */
export const KycVerificationPage = () => {
  const { t } = onboardingTexts;
  const kyc = useKycForm();
  const { failure, isSaving, reloadProfile } = kyc;
  const card = useRef<HTMLDivElement>(null);
  const isRefused = useRef(false);

  useEffect(() => {
    if (isRefused.current) card.current?.querySelector<HTMLElement>(WRONG_CONTROL)?.focus();
    isRefused.current = false;
  });
  useEffect(() => {
    if (failure) card.current?.scrollIntoView({ block: 'start' });
  }, [failure]);

  const submit = () => {
    isRefused.current = true;
    void kyc.submit();
  };

  return (
    <ControlKit>
      <div className="flex min-h-screen flex-col">
        <StandaloneHeader>
          <SignedInPerson />
        </StandaloneHeader>
        <main className="mx-auto grid w-full max-w-[860px] gap-6 px-4 py-8">
          <div>
            <p className="inline-flex items-center gap-1.5 rounded-full bg-primary-50 px-2.5 py-1 text-xs font-medium text-primary-700">
              <ShieldCheck size={13} aria-hidden />
              {t('hero.badge')}
            </p>
            <h1 className="mt-3 text-2xl font-bold tracking-tight text-neutral-900">{t('hero.title')}</h1>
            <p className="mt-1 text-base text-neutral-500">{t('hero.subtitle')}</p>
          </div>
          <Card>
            <div ref={card} className="grid scroll-mt-28 gap-6">
              {failure && <Alert type="error" message={failure} />}
              {reloadProfile && (
                <Alert
                  type="error"
                  message={t('apiError.profileNotLoaded')}
                  action={
                    <Button size="small" onClick={() => void reloadProfile()}>
                      {t('apiError.tryAgain')}
                    </Button>
                  }
                />
              )}
              <KycFields kyc={kyc} />
            </div>
          </Card>
          <div className="flex justify-end gap-3">
            <Button disabled={isSaving} onClick={kyc.clear}>
              {t('actions.clear')}
            </Button>
            <Button variant="primary" loading={isSaving} onClick={submit}>
              {t('actions.complete')}
            </Button>
          </div>
        </main>
      </div>
    </ControlKit>
  );
};
