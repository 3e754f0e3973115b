import { cn } from '@morvela/ui';
import { Headphones, PhoneMissed } from 'lucide-react';
import type { CallCardProps } from '../../chat/conversationCalls.ts';
import { inboxTexts } from '../../locales/enInbox.ts';
import { useAppSelector } from '../../store/storeHooks.ts';
import { CallBackButton } from './CallBackButton.tsx';
import { describeHuddleCard } from './describeHuddleCard.ts';
import { RecordingRow } from './RecordingRow.tsx';

const { t } = inboxTexts;

/** A call that is over, among the messages. */
export const HuddleHistoryEntry = ({ call, threadId, otherName }: CallCardProps) => {
  const myId = useAppSelector(state => state.auth.user?.id);
  const { outcome, title, details, label } = describeHuddleCard(call, { myId, otherName });
  const isMissed = outcome === 'missed';
  const isAnswered = outcome === 'answered';
  const Icon = isAnswered ? Headphones : PhoneMissed;
  return (
    <div className="mx-auto my-3 flex w-full max-w-130 items-start gap-3 rounded-xl border bg-surface-card px-3 py-2.5">
      <span
        className={cn(
          'grid size-9 shrink-0 place-items-center rounded-full',
          isMissed ? 'bg-red-50 text-red-700' : 'bg-neutral-100 text-neutral-600',
        )}
      >
        <Icon size={17} aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        <p
          className={cn(
            'flex flex-wrap items-center gap-x-2 text-sm font-semibold',
            isMissed && 'text-red-700',
          )}
        >
          {title}
          {isAnswered && call.isRecorded && (
            <span className="flex items-center gap-1 rounded-full bg-red-50 px-2 text-xs font-medium text-red-800">
              <span aria-hidden className="size-1.5 rounded-full bg-red-600" />
              {t('huddle.recordedChip')}
            </span>
          )}
        </p>
        <p title={details.join(' · ')} className="truncate text-xs text-neutral-600">
          {details.join(' · ')}
        </p>
        {isAnswered && call.isRecorded && <RecordingRow call={call} otherName={otherName} />}
      </div>
      <CallBackButton threadId={threadId} label={label} />
    </div>
  );
};
