import type { TrackedClient } from './enrichmentBatch.ts';
import { resolveEnrichmentReason } from './enrichmentReasons.ts';
import { skipReasonFor } from './retryPlan.ts';

export const IMPORT_ROWS_PAGE_SIZE = 200;

export type ImportRowKind = 'importing' | 'waiting' | 'failed' | 'partial' | 'imported' | 'settled';

export type ImportRow = Pick<TrackedClient, 'id' | 'name' | 'errorCode' | 'errorText'> & {
  kind: ImportRowKind;
  canRetry: boolean;
  needsCredentialFix: boolean;
};

const KINDS: Partial<Record<TrackedClient['status'], ImportRowKind>> = {
  IN_PROGRESS: 'importing',
  FAILED: 'failed',
  PARTIAL: 'partial',
  COMPLETED: 'imported',
  SETTLED: 'settled',
};

const KIND_RANK: Record<ImportRowKind, number> = {
  importing: 0,
  waiting: 1,
  failed: 2,
  partial: 3,
  imported: 4,
  settled: 4,
};

const toRow = (client: TrackedClient, kind: ImportRowKind): ImportRow => {
  const { id, name, errorCode, errorText, canEdit, isManual } = client;
  const isFailed = kind === 'failed';
  return {
    id,
    name,
    errorCode,
    errorText,
    kind,
    canRetry: isFailed && canEdit !== false && !isManual && !skipReasonFor(client),
    needsCredentialFix:
      isFailed && Boolean(resolveEnrichmentReason(errorCode, errorText)?.needsCredentialFix),
  };
};

/** What is under way comes first, what is done last. */
export const buildImportRows = (tracked: readonly TrackedClient[], limit: number) => {
  const sorted = tracked
    .map(client => ({ client, kind: KINDS[client.status] ?? 'waiting' }))
    .toSorted((a, b) => KIND_RANK[a.kind] - KIND_RANK[b.kind]);
  return {
    rows: sorted.slice(0, limit).map(({ client, kind }) => toRow(client, kind)),
    hiddenCount: Math.max(0, sorted.length - limit),
  };
};
