import { Button } from '@morvela/ui';
import { Phone } from 'lucide-react';
import { inboxTexts } from '../../locales/enInbox.ts';
import { useHuddleCall } from '../useHuddleCall.ts';

type Props = { threadId: string; label: 'callBack' | 'callAgain' };

/** Calls the colleague of a past call. */
export const CallBackButton = ({ threadId, label }: Props) => {
  const { isAvailable, isInThisCall, isBusyElsewhere, isLoading, run } = useHuddleCall(threadId);
  return (
    isAvailable && (
      <Button
        variant="secondary"
        size="small"
        icon={<Phone size={13} aria-hidden />}
        disabled={isInThisCall || isBusyElsewhere || isLoading}
        onClick={() => void run()}
      >
        {inboxTexts.t(`huddle.${label}`)}
      </Button>
    )
  );
};
