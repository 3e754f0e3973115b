import { Button, Card } from '@morvela/ui';
import {
  CircleCheck,
  CircleX,
  Download,
  LoaderCircle,
  type LucideIcon,
  RefreshCw,
  RotateCcw,
} from 'lucide-react';
import { type enHelp, helpTexts } from '../locales/enHelp.ts';
import { useUpdateStatus } from '../updates/useUpdateStatus.ts';

const BRAND = 'text-primary-600';
const SPINNING = 'animate-spin motion-reduce:animate-none';

type Look = { icon: LucideIcon; tone?: string; label: keyof (typeof enHelp)['update']; isBusy?: boolean };
type Status = ReturnType<typeof useUpdateStatus>['status'];

const LOOKS: Record<Status, Look> = {
  idle: { icon: RefreshCw, label: 'check' },
  checking: { icon: LoaderCircle, tone: SPINNING, label: 'checking', isBusy: true },
  available: { icon: Download, tone: BRAND, label: 'available', isBusy: true },
  downloading: { icon: LoaderCircle, tone: `${BRAND} ${SPINNING}`, label: 'downloading', isBusy: true },
  'not-available': { icon: CircleCheck, tone: 'text-success-600', label: 'notAvailable' },
  ready: { icon: RotateCcw, tone: BRAND, label: 'ready' },
  error: { icon: CircleX, tone: 'text-danger-500', label: 'error' },
};

const VERSIONED_STATUSES: ReadonlySet<Status> = new Set(['available', 'downloading', 'ready']);

/** Which version runs, and whether there is a newer one. */
export const VersionCard = ({ version }: { version: string }) => {
  const { t } = helpTexts;
  const { status, pendingVersion, check, restart } = useUpdateStatus();
  const { icon: Icon, tone, label, isBusy } = LOOKS[status];
  return (
    <Card classNames={{ body: 'flex items-center gap-3 px-5 py-4' }}>
      <Icon size={20} aria-hidden className={`shrink-0 ${tone ?? 'text-neutral-500'}`} />
      <div className="min-w-0 flex-1">
        <h2 className="m-0 text-sm font-semibold text-neutral-900">
          {version ? t('version.title', { version }) : t('version.titleNoVersion')}
        </h2>
        <output className="block text-[13px] text-neutral-600">
          {t(`update.${label}`)}
          {pendingVersion && VERSIONED_STATUSES.has(status) && (
            <span className="text-neutral-500"> v{pendingVersion}</span>
          )}
        </output>
      </div>
      {status === 'ready' ? (
        <Button variant="primary" onClick={restart}>
          {t('update.restart')}
        </Button>
      ) : (
        <Button disabled={isBusy} onClick={() => void check()}>
          {t('update.check')}
        </Button>
      )}
    </Card>
  );
};
