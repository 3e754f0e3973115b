import { LEAVE_POLICY_MAX_BYTES, type LeavePolicyDocument } from '@morvela/contract/leave';
import { Alert, Button, Card, Spinner } from '@morvela/ui';
import { Download, FileText, Trash2, Upload } from 'lucide-react';
import { useRef, useState } from 'react';
import { apiErrorMessage, GENERIC_ERROR } from '../requests/apiErrors.ts';
import { formatDateTime } from './formats.ts';
import {
  useGetLeavePolicyQuery,
  useRemoveLeavePolicyMutation,
  useUploadLeavePolicyMutation,
} from './hrmsApi.ts';

const ACCEPTED = '.pdf,.doc,.docx,.txt';

/** The firm's leave policy: everybody may read it, and whoever looks after it may replace it. */
export const LeavePolicyCard = ({ canManage }: { canManage: boolean }) => {
  const { data: policy, isLoading, isError, refetch } = useGetLeavePolicyQuery();
  const [uploadPolicy, upload] = useUploadLeavePolicyMutation();
  const [removePolicy, removal] = useRemoveLeavePolicyMutation();
  const [refusal, setRefusal] = useState('');
  const picker = useRef<HTMLInputElement>(null);
  const error = refusal || (upload.error && apiErrorMessage(upload.error, GENERIC_ERROR));

  const send = (file: File) => {
    const isTooLarge = file.size > LEAVE_POLICY_MAX_BYTES;
    setRefusal(isTooLarge ? 'The policy document must be 10MB or smaller.' : '');
    if (!isTooLarge) void uploadPolicy(file);
  };
  const uploadButton = (label: string, isMain = false) => (
    <Button
      variant={isMain ? 'primary' : 'secondary'}
      icon={<Upload size={14} aria-hidden />}
      loading={upload.isLoading}
      onClick={() => picker.current?.click()}
    >
      {label}
    </Button>
  );

  const body = () => {
    if (isLoading) return <Spinner />;
    if (isError && !policy)
      return (
        <Alert
          type="error"
          message="The leave policy could not be loaded."
          action={
            <Button size="small" onClick={() => void refetch()}>
              Try again
            </Button>
          }
        />
      );
    if (policy?.isAvailable) {
      return (
        <div className="flex flex-wrap items-center gap-3">
          <FileText size={20} aria-hidden className="shrink-0 text-primary-600" />
          <div className="min-w-40 flex-1">
            <div title={policy.fileName} className="truncate font-medium text-neutral-900">
              {policy.fileName}
            </div>
            <div className="text-xs text-neutral-500">{detailsOf(policy)}</div>
          </div>
          <Button icon={<Download size={14} aria-hidden />} onClick={() => download(policy.downloadUrl)}>
            Download
          </Button>
          {canManage && (
            <>
              {uploadButton('Replace')}
              <Button
                variant="text"
                danger
                icon={<Trash2 size={14} aria-hidden />}
                loading={removal.isLoading}
                onClick={() => void removePolicy()}
              >
                Remove
              </Button>
            </>
          )}
        </div>
      );
    }
    if (!canManage) return <p className="m-0">Your firm has not published a leave policy document yet.</p>;
    return (
      <div className="flex flex-wrap items-center justify-between gap-3">
        <p className="m-0 min-w-60 flex-1">
          No leave policy document has been published yet. Upload one and every employee will be able to
          download it from their workspace.
        </p>
        {uploadButton('Upload policy', true)}
      </div>
    );
  };

  return (
    <Card title="Leave policy">
      {body()}
      {canManage && (
        <>
          <input
            ref={picker}
            type="file"
            hidden
            accept={ACCEPTED}
            onChange={({ target }) => {
              const file = target.files?.[0];
              if (file) send(file);
              // The same file may be picked again.
              target.value = '';
            }}
          />
          {error ? (
            <Alert type="error" className="mt-3" message={error} />
          ) : (
            <p className="m-0 mt-3 text-xs text-neutral-500">PDF, Word or plain text, up to 10MB.</p>
          )}
        </>
      )}
    </Card>
  );
};

/** A plain browser has no host, and does it itself. */
const download = (url: string) => {
  const byHost = window.api?.assets?.downloadFile;
  if (byHost) void byHost(url);
  else window.open(url, '_blank', 'noopener');
};

const detailsOf = ({ size, uploadedAt, uploadedByName }: LeavePolicyDocument) =>
  [
    fileSize(size),
    uploadedAt && `uploaded ${formatDateTime(uploadedAt)}${uploadedByName ? ` by ${uploadedByName}` : ''}`,
  ]
    .filter(Boolean)
    .join(' · ');

/** "2 KB", "2.5 MB" */
const fileSize = (bytes: number) => {
  if (!bytes) return '';
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${Math.round(kilobytes)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`;
};
