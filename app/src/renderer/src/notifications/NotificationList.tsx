import type { NotificationRecord } from '@morvela/contract/notifications';
import { Button, WithOverlays } from '@morvela/ui';
import { BellOff } from 'lucide-react';
import { commonTexts } from '../locales/enCommon.ts';
import { NotificationItem } from './NotificationItem.tsx';

type Props = {
  items: NotificationRecord[];
  isLoading: boolean;
  isError: boolean;
  onRetry: () => void;
  onSelect: (item: NotificationRecord) => void;
};

export const NotificationList = ({ items, isLoading, isError, onRetry, onSelect }: Props) => {
  const { t } = commonTexts;
  if (isLoading) {
    return (
      <WithOverlays>
        {({ Skeleton }) => <Skeleton active title={false} paragraph={{ rows: 4 }} className="p-4" />}
      </WithOverlays>
    );
  }
  if (isError) {
    return (
      <div role="alert" className="px-4 py-8 text-center text-[13px] text-neutral-600">
        <p>{t('notifications.loadError')}</p>
        <Button variant="link" size="small" className="text-primary-700" onClick={onRetry}>
          {t('notifications.retry')}
        </Button>
      </div>
    );
  }
  if (!items.length) {
    return (
      <div className="flex flex-col items-center gap-2 px-4 py-10 text-[13px] text-neutral-500">
        <BellOff size={28} className="text-neutral-300" aria-hidden />
        {t('notifications.empty')}
      </div>
    );
  }
  return items.map(item => <NotificationItem key={item.id} item={item} onSelect={onSelect} />);
};
