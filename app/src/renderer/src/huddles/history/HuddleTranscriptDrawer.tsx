import type { HuddleHistoryItem } from '@morvela/contract/huddles';
import { Drawer } from 'antd';
import { inboxTexts } from '../../locales/enInbox.ts';
import { HuddleSummarySection } from './HuddleSummarySection.tsx';
import { TranscriptPage } from './TranscriptPage.tsx';

const WIDTH_PX = 420;
const BELOW_TITLE_BAR = { top: 'var(--titlebar-height, 48px)' };

type Props = {
  call: HuddleHistoryItem;
  nameOf: (userId: string) => string;
  open: boolean;
  onClose: () => void;
};

/** What was said in a call, in short and in full. */
export const HuddleTranscriptDrawer = ({ call, nameOf, open, onClose }: Props) => (
  <Drawer
    title={inboxTexts.t('huddle.transcriptTitle')}
    size={WIDTH_PX}
    open={open}
    onClose={onClose}
    destroyOnHidden
    rootStyle={BELOW_TITLE_BAR}
  >
    <HuddleSummarySection call={call} nameOf={nameOf} />
    <TranscriptPage huddleId={call.id} />
  </Drawer>
);
