import type { HuddleHistoryItem, HuddleSummary } from '@morvela/contract/huddles';
import { Button, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { inboxTexts } from '../../locales/enInbox.ts';
import { toasts } from '../../notices/toasts.ts';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import {
  useGetHuddleSummaryQuery,
  useGetHuddleTranscriptQuery,
  useRetryHuddleSummaryMutation,
} from '../huddlesApi.ts';
import { canRetryJob, jobErrorKey } from './jobErrors.ts';
import { formatDue } from './transcriptView.ts';

const { t } = inboxTexts;

type NameOf = (userId: string) => string;

/** The summary of a call, above its transcript. */
export const HuddleSummarySection = ({ call, nameOf }: { call: HuddleHistoryItem; nameOf: NameOf }) =>
  call.summaryStatus !== 'NONE' && (
    <section className="mb-4 border-b pb-4 text-sm">
      <SummaryState call={call} nameOf={nameOf} />
    </section>
  );

const SummaryState = ({ call, nameOf }: { call: HuddleHistoryItem; nameOf: NameOf }) => {
  if (call.summaryStatus === 'READY') return <ReadySummary huddleId={call.id} nameOf={nameOf} />;
  return call.summaryStatus === 'PROCESSING' ? t('huddle.summaryInProgress') : <FailedSummary call={call} />;
};

/** Begins anew with each failure, so that a second one offers another try. */
const FailedSummary = ({ call: { id, summaryError } }: { call: HuddleHistoryItem }) => {
  const [retry, { isLoading }] = useRetryHuddleSummaryMutation();
  const [isRetried, setIsRetried] = useState(false);
  if (isRetried) return t('huddle.summaryInProgress');
  const tryAgain = async () => {
    const { error } = await retry(id);
    if (error) toasts.error(apiErrorMessage(error, t('huddle.summaryRetryError')));
    else setIsRetried(true);
  };
  return (
    <div className="flex items-center gap-3">
      <p className="text-red-700">{t(`huddle.${jobErrorKey(summaryError, 'summaryFailed')}`)}</p>
      {canRetryJob(summaryError) && (
        <Button variant="secondary" size="small" disabled={isLoading} onClick={() => void tryAgain()}>
          {t('huddle.summaryRetry')}
        </Button>
      )}
    </div>
  );
};

const ReadySummary = ({ huddleId, nameOf }: { huddleId: string; nameOf: NameOf }) => {
  const { data, isError } = useGetHuddleSummaryQuery(huddleId);
  const { data: transcript } = useGetHuddleTranscriptQuery({ id: huddleId });
  if (!data)
    return isError ? <p className="text-red-700">{t('huddle.summaryError')}</p> : <Spinner size="small" />;
  const ownerName = (userId: string) =>
    transcript?.speakers.find(speaker => speaker.userId === userId)?.name ?? nameOf(userId);
  return (
    <>
      <h3 className="font-semibold">{t('huddle.summaryTitle')}</h3>
      <p className="whitespace-pre-wrap">{data.summary}</p>
      {data.decisions.length > 0 && (
        <>
          <h3 className="mt-3 font-semibold">{t('huddle.summaryDecisions')}</h3>
          <ul className="list-disc pl-5">
            {data.decisions.map(decision => (
              <li key={decision}>{decision}</li>
            ))}
          </ul>
        </>
      )}
      {data.actionItems.length > 0 && (
        <>
          <h3 className="mt-3 font-semibold">{t('huddle.summaryActionItems')}</h3>
          <ul className="list-disc pl-5">
            {data.actionItems.map(item => (
              <li key={item.text}>
                {item.text}
                <p className="text-xs text-neutral-600 empty:hidden">{detailsOf(item, ownerName)}</p>
              </li>
            ))}
          </ul>
        </>
      )}
    </>
  );
};

const detailsOf = ({ ownerUserId, due }: HuddleSummary['actionItems'][number], ownerName: NameOf) => {
  const name = ownerUserId && ownerName(ownerUserId);
  return [name && t('huddle.summaryOwner', { name }), due && t('huddle.summaryDue', { date: formatDue(due) })]
    .filter(Boolean)
    .join(' · ');
};
