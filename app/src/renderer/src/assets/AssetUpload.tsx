import { Button } from '@morvela/ui';
import { CloudUpload } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { type UploadedAsset, useUploadAssetMutation } from './assetsApi.ts';
import { AssetDropZone } from './AssetDropZone.tsx';
import { AssetFileRow } from './AssetFileRow.tsx';
import {
  acceptedTypeNames,
  DEFAULT_ACCEPT,
  describeAccept,
  fileMatchesAccept,
  isWhatItsNameSays,
} from './fileAccept.ts';

const DEFAULT_MAX_SIZE_MB = 5;

type Props = {
  /** The key of the asset that the form holds. */
  value?: string;
  onChange: (key: string | undefined) => void;
  onAssetChange?: (asset: UploadedAsset | undefined) => void;
  onUploadingChange?: (isUploading: boolean) => void;
  /** Attaches the asset to this task. */
  taskId?: string;
  accept?: string;
  maxSizeMb?: number;
  disabled?: boolean;
  compact?: boolean;
  dropzone?: boolean;
  /** A file from elsewhere, such as a pasted picture; each new one is uploaded. */
  incomingFile?: File;
};

/** Uploads one file as an asset of the firm and gives the form its key. */
export const AssetUpload = ({
  value,
  onChange,
  onAssetChange,
  onUploadingChange,
  taskId,
  accept = DEFAULT_ACCEPT,
  maxSizeMb = DEFAULT_MAX_SIZE_MB,
  disabled = false,
  compact = false,
  dropzone = false,
  incomingFile,
}: Props) => {
  const { t } = widgetsTexts;
  const [uploadAsset] = useUploadAssetMutation();
  const [asset, setAsset] = useState<UploadedAsset>();
  const [error, setError] = useState('');
  const [isUploading, setIsUploading] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  const newestUpload = useRef<symbol>(undefined);

  const tellUploading = (uploading: boolean) => {
    setIsUploading(uploading);
    onUploadingChange?.(uploading);
  };

  const keep = (kept: UploadedAsset | undefined) => {
    setAsset(kept);
    onChange(kept?.key);
    onAssetChange?.(kept);
  };

  const refusalOf = (file: File) => {
    if (!fileMatchesAccept(file, accept)) {
      return t('assetUpload.errors.typeNotAllowed', { types: acceptedTypeNames(accept) });
    }
    return file.size > maxSizeMb * 1024 * 1024 ? t('assetUpload.errors.tooLarge', { max: maxSizeMb }) : '';
  };

  const upload = async (file: File) => {
    const refusal = refusalOf(file);
    setError(refusal);
    if (refusal) return;

    const thisUpload = Symbol(file.name);
    newestUpload.current = thisUpload;
    tellUploading(true);
    const isReadable = await isWhatItsNameSays(file).catch(() => false);
    const { data, error: failure } = isReadable ? await uploadAsset({ file, taskId }) : {};
    // A later file, or a removal, has taken its place.
    if (newestUpload.current !== thisUpload) return;
    if (!isReadable) setError(t('assetUpload.errors.notWhatItSays', { name: file.name }));
    else if (failure) setError(t('assetUpload.errors.uploadFailed'));
    else if (data?.key) keep(data);
    else setError(t('assetUpload.errors.noKey'));
    tellUploading(false);
  };

  const uploadIncoming = useEffectEvent((file: File) => void upload(file));
  useEffect(() => {
    if (!incomingFile) return undefined;
    const timer = setTimeout(uploadIncoming, 0, incomingFile);
    return () => clearTimeout(timer);
  }, [incomingFile]);

  const remove = () => {
    newestUpload.current = undefined;
    setError('');
    tellUploading(false);
    keep(undefined);
  };

  const pick = () => input.current?.click();
  const limits = t('assetUpload.constraint', {
    types: t(`assetUpload.accept.${describeAccept(accept)}`),
    max: maxSizeMb,
  });
  const label = asset?.name || value;

  const picker = dropzone ? (
    <AssetDropZone
      limits={limits}
      isUploading={isUploading}
      disabled={disabled}
      onPick={pick}
      onDrop={file => void upload(file)}
    />
  ) : (
    <>
      <Button
        size={compact ? 'small' : undefined}
        icon={<CloudUpload size={16} aria-hidden />}
        loading={isUploading}
        disabled={disabled}
        onClick={pick}
      >
        {t(isUploading ? 'assetUpload.uploading' : 'assetUpload.uploadFile')}
      </Button>
      {!compact && <span className="text-xs text-neutral-500">{limits}</span>}
    </>
  );

  return (
    <div title={compact ? limits : undefined} className="grid justify-items-start gap-1.5">
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        onChange={({ target }) => {
          const file = target.files?.[0];
          if (file) void upload(file);
          // The same file may be picked again.
          target.value = '';
        }}
      />
      {label ? (
        <AssetFileRow
          label={label}
          assetId={asset?.id}
          disabled={disabled}
          onOpenFailed={() => setError(t('assetUpload.errors.openFailed'))}
          onRemove={remove}
        />
      ) : (
        picker
      )}
      {error && (
        <span role="alert" className="text-xs text-danger-500">
          {error}
        </span>
      )}
    </div>
  );
};
