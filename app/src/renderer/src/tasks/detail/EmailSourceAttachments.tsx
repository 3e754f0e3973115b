import { Spinner } from '@morvela/ui';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { SourceFileList } from '../source/SourceFileList.tsx';
import { useGetTaskSourceQuery } from '../tasksApi.ts';

/** Files of the message that the task was made from. */
export const EmailSourceAttachments = ({ taskId }: { taskId: string }) => {
  const { t } = taskTriageTexts;
  const { data: source, isLoading, isError } = useGetTaskSourceQuery(taskId);
  if (isLoading) {
    return (
      <div className="mt-3 flex items-center gap-2 text-xs text-neutral-500">
        <Spinner size="small" />
        {t('detail.checkingEmailAttachments')}
      </div>
    );
  }
  if (isError) {
    return <p className="mt-3 text-xs text-neutral-500">{t('detail.emailAttachmentsUnavailable')}</p>;
  }
  const isMessage = source?.kind === 'EMAIL' || source?.kind === 'WHATSAPP';
  if (!isMessage || !source.messageId || !source.attachments?.length) return null;
  return (
    <div className="mt-3">
      <h3 className="mb-1.5 text-xs font-semibold text-neutral-600">{t('detail.emailAttachments')}</h3>
      <SourceFileList taskId={taskId} attachments={source.attachments} />
    </div>
  );
};
