import { Spinner } from '@morvela/ui';
import { CloudUpload } from 'lucide-react';
import { type DragEvent, useState } from 'react';
import { widgetsTexts } from '../locales/enWidgets.ts';

type Props = {
  limits: string;
  isUploading: boolean;
  disabled: boolean;
  onPick: () => void;
  onDrop: (file: File) => void;
};

export const AssetDropZone = ({ limits, isUploading, disabled, onPick, onDrop }: Props) => {
  const { t } = widgetsTexts;
  const [isDraggedOver, setIsDraggedOver] = useState(false);
  const isOff = disabled || isUploading;

  // Left alone, the window would open a dropped file in place of the application.
  const dragOver = (event: DragEvent) => {
    event.preventDefault();
    setIsDraggedOver(!isOff);
  };
  const drop = (event: DragEvent) => {
    event.preventDefault();
    setIsDraggedOver(false);
    const file = event.dataTransfer.files[0];
    if (file && !isOff) onDrop(file);
  };

  return (
    <button
      type="button"
      // A button that is really disabled would take no drop, and the window would.
      aria-disabled={isOff}
      tabIndex={isOff ? -1 : 0}
      onClick={isOff ? undefined : onPick}
      onDragOver={dragOver}
      onDragLeave={() => setIsDraggedOver(false)}
      onDrop={drop}
      className={`grid w-full cursor-pointer justify-items-center gap-1 rounded-xl border border-dashed px-4 py-5 text-center transition-colors *:pointer-events-none focus-visible:outline-2 focus-visible:outline-primary-600 aria-disabled:cursor-not-allowed aria-disabled:opacity-60 ${
        isDraggedOver
          ? 'border-primary-600 bg-primary-50'
          : 'border-neutral-200 bg-neutral-50 hover:border-primary-600'
      }`}
    >
      {isUploading ? (
        <>
          <Spinner size="small" />
          <span className="text-[13px] text-neutral-600">{t('assetUpload.uploading')}</span>
        </>
      ) : (
        <>
          <CloudUpload size={20} aria-hidden className="text-primary-600" />
          <span className="text-[13px] font-medium text-neutral-700">
            {t(isDraggedOver ? 'assetUpload.dropHere' : 'assetUpload.dragOrBrowse')}
          </span>
          <span className="text-xs text-neutral-500">{limits}</span>
        </>
      )}
    </button>
  );
};
