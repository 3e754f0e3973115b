import type { InboxChannel } from '@morvela/contract/inbox';
import { Tabs } from '@morvela/ui';
import { componentsTexts } from '../../locales/enComponents.ts';
import { formatCount } from './formatCount.ts';

export type ChannelTabsProps = {
  channel: InboxChannel;
  allowed: readonly InboxChannel[];
  onChannel: (channel: InboxChannel) => void;
  /** Unread ones. */
  counts: Record<InboxChannel, number>;
};

export const ChannelTabs = ({ channel, allowed, onChannel, counts }: ChannelTabsProps) => {
  const { t } = componentsTexts;
  return (
    <nav aria-label={t('messageList.channelsAria')}>
      <Tabs
        items={allowed.map(key => ({
          key,
          label: t(`messageList.tabs.${key}`),
          badge: counts[key] > 0 ? formatCount(counts[key]) : undefined,
        }))}
        activeKey={channel}
        onChange={onChannel}
      />
    </nav>
  );
};
