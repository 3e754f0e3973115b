import type { BulkImportJob } from '@morvela/contract/clients';
import { clientsApi } from '../clientsApi.ts';

export const BULK_IMPORT_POLL_MS = 2500;

const NO_JOB = '';

/** What is known of the import so far. It asks for nothing: only the host does. */
export const useBulkImportStatus = (jobId: string | null) =>
  clientsApi.endpoints.getBulkImportStatus.useQueryState(jobId ?? NO_JOB, { skip: !jobId }).currentData;

/** Follows the import until it is over. */
export const useBulkImportProgress = (jobId: string | null) => {
  const isOver = useBulkImportStatus(jobId)?.status === 'COMPLETED';
  return clientsApi.endpoints.getBulkImportStatus.useQuery(jobId ?? NO_JOB, {
    skip: !jobId,
    pollingInterval: isOver ? 0 : BULK_IMPORT_POLL_MS,
  }).currentData;
};

export const importProgress = (job: BulkImportJob | undefined, totalHint: number) => {
  const done = job ? job.successfulRows + job.failedRows : 0;
  const total = job?.totalRows ?? totalHint;
  return { done, total, percent: total === 0 ? 0 : Math.min(100, Math.round((done * 100) / total)) };
};

const isKnownClient = ({ code = '' }: BulkImportJob['errors'][number]) => /DUPLICATE|EXISTS/i.test(code);

export const summarizeImport = (job: BulkImportJob) => {
  const skipped = job.errors.filter(isKnownClient).length;
  return {
    created: job.successfulRows,
    skipped,
    failed: Math.max(0, job.failedRows - skipped),
    failures: job.errors.filter(error => !isKnownClient(error)),
    isErrorListTruncated: job.errors.length < job.failedRows,
  };
};
