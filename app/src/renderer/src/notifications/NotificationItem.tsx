import type { NotificationRecord } from '@morvela/contract/notifications';
import { CategoryIcon } from './CategoryIcon.tsx';
import { formatNotificationTime } from './notificationTime.ts';

type Props = { item: NotificationRecord; onSelect: (item: NotificationRecord) => void };

export const NotificationItem = ({ item, onSelect }: Props) => {
  const isUnread = !item.readAt;
  return (
    <button
      type="button"
      title={item.title}
      onClick={() => onSelect(item)}
      className="flex w-full items-start gap-3 px-4 py-2.5 text-left hover:bg-neutral-50 focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600"
    >
      <CategoryIcon category={item.category} className="mt-1 shrink-0 text-neutral-500" />
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span
            className={`min-w-0 flex-1 truncate text-[13px] ${isUnread ? 'font-semibold text-neutral-900' : 'text-neutral-600'}`}
          >
            {item.title}
          </span>
          <span className="shrink-0 text-xs text-neutral-500">{formatNotificationTime(item.createdAt)}</span>
        </span>
        {item.body && <span className="block truncate text-sm text-neutral-500">{item.body}</span>}
      </span>
      {isUnread && <span className="mt-2 size-2 shrink-0 rounded-full bg-primary-600" />}
    </button>
  );
};
