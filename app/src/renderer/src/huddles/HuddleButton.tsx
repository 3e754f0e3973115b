import { cn } from '@morvela/ui';
import { AudioLines, Circle, Headphones } from 'lucide-react';
import { useId } from 'react';
import { inboxTexts } from '../locales/enInbox.ts';
import { TipArea } from '../widgets/TipArea.tsx';
import { useHuddleCall } from './useHuddleCall.ts';
import { useHuddleSelector } from './useHuddleSelector.ts';
import { useThreadPerson } from './useThreadPerson.ts';

const { t } = inboxTexts;

type Props = { threadId: string; isPeerInactive?: boolean };

/** Calls the colleague of a thread, or joins the call that runs there. */
export const HuddleButton = ({ threadId, isPeerInactive = false }: Props) => {
  const huddleCall = useHuddleCall(threadId);
  const { isAvailable, active, isRecorded, isInThisCall, isBusyElsewhere, isLoading, run } = huddleCall;
  const callThreadId = useHuddleSelector(({ call }) => call.threadId);
  const { name } = useThreadPerson(callThreadId);
  const reasonId = useId();
  if (!isAvailable) return null;

  const isBlocked = isPeerInactive && !isInThisCall;
  const reason = isBlocked
    ? t('huddle.userInactive')
    : isBusyElsewhere && t('huddle.busyElsewhereHint', { name });
  const Icon = isInThisCall || active ? AudioLines : Headphones;
  return (
    <TipArea placement="top" className="flex shrink-0 items-center gap-2">
      {!active && huddleCall.recordingMode === 'OPTIONAL' && <RecordSwitch {...huddleCall} />}
      {/* A disabled button tells no pointer events, and so would show no tooltip. */}
      <span data-tip={reason || undefined} className="inline-flex">
        <button
          type="button"
          disabled={isInThisCall || isBusyElsewhere || isBlocked || isLoading}
          aria-describedby={reason ? reasonId : undefined}
          onClick={() => void run()}
          className={cn(
            'flex h-8 cursor-pointer items-center gap-1.5 rounded-full border px-3 text-sm font-medium whitespace-nowrap disabled:pointer-events-none',
            lookOf(isInThisCall, active !== null && !isBusyElsewhere && !isBlocked),
            (isBusyElsewhere || isBlocked || isLoading) && 'opacity-60',
          )}
        >
          <Icon size={15} aria-hidden />
          {labelOf(huddleCall)}
          {isRecorded && (
            <span className="flex items-center gap-1 text-xs">
              <span aria-hidden className="size-2 rounded-full bg-red-600" />
              {t('huddle.recordedChip')}
            </span>
          )}
        </button>
      </span>
      {reason && (
        <span id={reasonId} hidden>
          {reason}
        </span>
      )}
    </TipArea>
  );
};

type HuddleCall = ReturnType<typeof useHuddleCall>;

const lookOf = (isInThisCall: boolean, canJoin: boolean) => {
  if (isInThisCall) return 'border-primary-200 bg-primary-50 text-primary-700';
  return canJoin
    ? 'border-green-700 bg-green-700 text-white hover:bg-green-800'
    : 'text-neutral-800 hover:bg-neutral-100';
};

const labelOf = ({ isInThisCall, isBusyElsewhere, active }: HuddleCall) => {
  if (isInThisCall) return t('huddle.inCall');
  if (isBusyElsewhere) return t('huddle.inHuddleElsewhere');
  return t(active ? 'huddle.join' : 'huddle.start');
};

const RecordSwitch = ({ wantsRecording, toggleRecording }: HuddleCall) => (
  <button
    type="button"
    role="switch"
    data-tip={t('huddle.recordOptionLabel')}
    aria-checked={wantsRecording}
    aria-label={t('huddle.recordOptionLabel')}
    onClick={toggleRecording}
    className="grid size-8 cursor-pointer place-items-center rounded-full hover:bg-neutral-100"
  >
    <Circle
      size={15}
      aria-hidden
      className={wantsRecording ? 'fill-red-600 text-red-600' : 'text-neutral-400'}
    />
  </button>
);
