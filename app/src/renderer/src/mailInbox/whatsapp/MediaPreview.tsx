import { Button, Modal } from '@morvela/ui';
import { Download, FileText } from 'lucide-react';
import { useMemo } from 'react';
import { saveDownload } from '../../assets/saveDownload.ts';
import { useFileSource } from '../useFileSource.ts';
import { isImage, type ShownMedia } from './WhatsAppMediaItem.tsx';

type Props = { media: ShownMedia; onClose: () => void };

/** A photo or document of a conversation, as large as the window lets it be. */
export const MediaPreview = ({ media, onClose }: Props) => {
  const { file, filename, mimeType } = media;
  const isPdf = mimeType === 'application/pdf';
  const isPhoto = isImage(mimeType);
  return (
    <Modal
      open
      onCancel={onClose}
      footer={null}
      width="92%"
      className="top-15 max-w-[1100px]"
      title={
        <span className="flex items-center gap-3 pr-8">
          <FileText size={18} aria-hidden className="shrink-0 text-neutral-500" />
          <span className="min-w-0 flex-1">
            <span title={filename} className="block truncate">
              {filename}
            </span>
            {!isPhoto && (
              <span className="block text-xs font-normal text-neutral-500">
                {isPdf ? 'PDF Preview' : 'Document Preview'}
              </span>
            )}
          </span>
          <Button
            size="small"
            icon={<Download size={14} aria-hidden />}
            title={isPhoto ? 'Download photo' : undefined}
            onClick={() => saveDownload(file, filename)}
          >
            Download
          </Button>
        </span>
      }
    >
      <Content {...media} />
    </Modal>
  );
};

const Content = (media: ShownMedia) => {
  if (isImage(media.mimeType)) return <Photo {...media} />;
  return /^(audio|video)\//.test(media.mimeType) ? <Recording {...media} /> : <DocumentFrame {...media} />;
};

const HEIGHT = 'h-[calc(100vh-180px)]';

const Photo = ({ file, filename }: ShownMedia) => (
  <div className={`grid place-items-center rounded-lg bg-neutral-900 ${HEIGHT}`}>
    <img
      ref={useFileSource(file)}
      alt={filename}
      className="max-h-[calc(100vh-180px)] max-w-full object-contain"
    />
  </div>
);

/** A voice message or film, which plays at once. */
const Recording = ({ file, filename, mimeType }: ShownMedia) => {
  const Player = mimeType.startsWith('audio/') ? 'audio' : 'video';
  return (
    <Player
      ref={useFileSource(file)}
      controls
      autoPlay
      aria-label={filename}
      className="max-h-[calc(100vh-180px)] w-full rounded-lg"
    />
  );
};

const DocumentFrame = ({ file, filename, mimeType }: ShownMedia) => {
  const isPdf = mimeType === 'application/pdf';
  // Whatever a stranger's file really holds, it is read as this and nothing else.
  const type = isPdf ? 'application/pdf' : 'text/plain';
  const source = useFileSource(useMemo(() => new Blob([file], { type }), [file, type]));
  const look = `w-full rounded-lg border ${HEIGHT}`;
  // oxlint-disable-next-line react/iframe-missing-sandbox -- no sandbox lets the PDF viewer in
  if (isPdf) return <iframe ref={source} title={filename} className={look} />;
  if (mimeType.startsWith('text/'))
    return <iframe ref={source} title={filename} className={look} sandbox="" />;
  return (
    <p className="py-16 text-center text-[13px] text-neutral-500">
      This kind of file can’t be shown here. Download it to open it.
    </p>
  );
};
