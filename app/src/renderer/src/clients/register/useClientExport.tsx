import { useEffect, useState } from 'react';
import { saveDownload } from '../../assets/saveDownload.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { useToast } from '../../notices/useToast.ts';
import { useExportClientsCsvMutation, useGetExportCsvStatusQuery } from '../clientsApi.ts';

const EXPORT_POLL_MS = 10_000;
const EXPORT_TIMEOUT_MS = 300_000;

/** Chosen clients become a file at once; the whole register takes a while, and its file opens when it is there. */
export const useClientExport = (onSaved: () => void) => {
  const { t } = clientsTexts;
  const toast = useToast();
  const [jobId, setJobId] = useState<string>();
  const [exportClients, { isLoading }] = useExportClientsCsvMutation();
  const { currentData: job } = useGetExportCsvStatusQuery(jobId ?? '', {
    skip: !jobId,
    pollingInterval: EXPORT_POLL_MS,
    refetchOnMountOrArgChange: true,
  });

  useEffect(() => {
    if (!jobId) return undefined;
    const limit = setTimeout(() => {
      setJobId(undefined);
      toast.error(t('list.exportTimeout', 'Export is taking longer than expected. Please try again later.'));
    }, EXPORT_TIMEOUT_MS);
    return () => clearTimeout(limit);
  }, [jobId, t, toast]);

  const [answeredJob, setAnsweredJob] = useState(job);
  const isOver = jobId && (job?.status === 'COMPLETED' || job?.status === 'FAILED');
  if (isOver && job !== answeredJob) {
    setAnsweredJob(job);
    setJobId(undefined);
  }
  useEffect(() => {
    if (!answeredJob) return;
    const { status, downloadUrl } = answeredJob;
    if (status === 'FAILED') toast.error(t('list.exportError', 'Failed to export CSV'));
    else if (downloadUrl) {
      window.open(downloadUrl, '_blank', 'noopener');
      toast.success(t('list.exportSuccess', 'CSV exported successfully'));
    } else toast.info(t('list.exportEmpty', 'No matching clients found to export'));
  }, [answeredJob, t, toast]);

  const save = async (file: Blob) => {
    const name = `clients_export_${new Date().toISOString().slice(0, 10)}.csv`;
    const success = t('list.exportSuccess', 'CSV exported successfully');
    const files = window.api?.fs;
    if (!files?.saveFile) {
      saveDownload(file, name);
      toast.success(success);
      return onSaved();
    }
    const path = await files.saveFile(name, new Uint8Array(await file.arrayBuffer()));
    if (!path) return undefined;
    toast.success(
      <>
        {success}{' '}
        <button
          type="button"
          className="cursor-pointer underline"
          onClick={() => void files.showItemInFolder?.(path)}
        >
          {t('list.showInFolder', 'Show in folder')}
        </button>
      </>,
    );
    return onSaved();
  };

  const start = async (clientIds: string[]) => {
    try {
      const answer = await exportClients(clientIds).unwrap();
      if (answer instanceof Blob) await save(answer);
      else {
        setJobId(answer.jobId);
        toast.info(t('list.exportQueued', 'Export started in the background...'));
      }
    } catch (error) {
      console.error('The clients could not be exported:', error);
      toast.error(t('list.exportError', 'Failed to export CSV'));
    }
  };
  return { start, isBusy: isLoading || jobId !== undefined, isJobRunning: jobId !== undefined };
};
