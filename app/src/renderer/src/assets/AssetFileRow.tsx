import { Spinner } from '@morvela/ui';
import { ExternalLink, FileText, X } from 'lucide-react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { useLazyGetAssetReadUrlQuery } from './assetsApi.ts';
import { openInViewer } from './openInViewer.ts';

type Props = {
  label: string;
  /** Without it there is nothing to view. */
  assetId?: string;
  disabled: boolean;
  onOpenFailed: () => void;
  onRemove: () => void;
};

const shorten = (label: string) => (label.length > 20 ? `${label.slice(0, 15)}...` : label);

const ACTION_CLASS =
  'inline-flex cursor-pointer items-center gap-1 rounded focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-not-allowed disabled:opacity-60';

export const AssetFileRow = ({ label, assetId, disabled, onOpenFailed, onRemove }: Props) => {
  const { t } = widgetsTexts;
  const [getReadUrl, { isFetching }] = useLazyGetAssetReadUrlQuery();

  const view = async (id: string) => {
    const { data: url, error } = await getReadUrl(id);
    if (error) onOpenFailed();
    else if (url) await openInViewer(url).catch(onOpenFailed);
  };

  return (
    <div className="inline-flex max-w-full items-center gap-3 rounded-lg border bg-surface-card px-3 py-1.5 text-[13px]">
      <span title={shorten(label)} className="flex min-w-0 items-center gap-2 text-neutral-900">
        <FileText size={16} aria-hidden className="shrink-0 text-neutral-400" />
        <span className="truncate">{shorten(label)}</span>
      </span>
      {assetId && (
        <button
          type="button"
          disabled={disabled || isFetching}
          onClick={() => void view(assetId)}
          className={`${ACTION_CLASS} font-medium text-primary-700 enabled:hover:underline`}
        >
          {isFetching ? <Spinner size="small" /> : <ExternalLink size={14} aria-hidden />}
          {t('assetUpload.view')}
        </button>
      )}
      <button
        type="button"
        aria-label={t('assetUpload.removeAria')}
        disabled={disabled}
        onClick={onRemove}
        className={`${ACTION_CLASS} text-neutral-400 enabled:hover:text-danger-500`}
      >
        <X size={16} aria-hidden />
      </button>
    </div>
  );
};
