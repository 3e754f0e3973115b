import { Alert, Button } from '@morvela/ui';
import { taskTriageTexts } from '../locales/enTaskTriage.ts';

type Props = { onRetry: () => void; className?: string };

/** Stands above what could be loaded once, but not brought up to date. */
export const RefreshFailure = ({ onRetry, className }: Props) => {
  const { t } = taskTriageTexts;
  return (
    <Alert
      type="warning"
      className={className}
      message={t('triage.refreshFailed')}
      action={
        <Button size="small" onClick={onRetry}>
          {t('triage.tryAgain')}
        </Button>
      }
    />
  );
};
