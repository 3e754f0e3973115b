import { Button, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { inboxTexts } from '../../locales/enInbox.ts';
import { useGetHuddleTranscriptQuery } from '../huddlesApi.ts';
import { buildSegmentRows, formatSegmentTime, speakerName } from './transcriptView.ts';

const { t } = inboxTexts;

type Props = {
  huddleId: string;
  /** Missing on the first page. */
  cursor?: string;
  /** Who spoke last on the page before. */
  previousSpeakerId?: string | null;
};

/** A part of what was said; the next one follows when it is asked for. */
export const TranscriptPage = ({ huddleId, cursor, previousSpeakerId }: Props) => {
  const page = cursor === undefined ? { id: huddleId } : { id: huddleId, cursor };
  const { data, isError } = useGetHuddleTranscriptQuery(page);
  const [showsNext, setShowsNext] = useState(false);
  if (!data)
    return isError ? (
      <p className="text-sm text-red-700">{t('huddle.transcriptError')}</p>
    ) : (
      <Spinner size="small" />
    );
  const { segments, speakers, recordingStartedAt, nextCursor } = data;
  if (cursor === undefined && segments.length === 0)
    return <p className="text-sm text-neutral-600">{t('huddle.transcriptEmpty')}</p>;
  return (
    <>
      <ol className="text-sm">
        {buildSegmentRows(segments, previousSpeakerId).map(({ segment, isNewSpeaker }) => (
          <li key={segment.idx} className="flex gap-3 py-1">
            <span className="w-16 shrink-0 pt-px text-xs text-neutral-500 tabular-nums">
              {formatSegmentTime(recordingStartedAt, segment.startMs)}
            </span>
            <div className="min-w-0 wrap-anywhere">
              {isNewSpeaker && (
                <p className="font-semibold">{speakerName(speakers, segment.speakerUserId)}</p>
              )}
              {segment.text}
            </div>
          </li>
        ))}
      </ol>
      {nextCursor && !showsNext && (
        <Button variant="secondary" size="small" onClick={() => setShowsNext(true)}>
          {t('huddle.transcriptLoadMore')}
        </Button>
      )}
      {nextCursor && showsNext && (
        <TranscriptPage
          huddleId={huddleId}
          cursor={nextCursor}
          previousSpeakerId={segments.at(-1)?.speakerUserId}
        />
      )}
    </>
  );
};
