import { Spinner } from '@morvela/ui';
import { ExternalLink, File, Trash2 } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { openInViewer } from '../assets/openInViewer.ts';
import { TipArea } from '../widgets/TipArea.tsx';

export type AttachmentItem = {
  id: string;
  name: string;
  /** Like "1.5 KB". */
  size?: string;
  /** Where the host's viewer finds the file. */
  url?: string;
};

type Props = {
  items: AttachmentItem[];
  /** Takes the place of the host's viewer; fails when the file can't be opened. */
  openItem?: (item: AttachmentItem) => Promise<void>;
  /** Finds the address of an item that has none of its own. */
  resolveUrl?: (item: AttachmentItem) => string | undefined | Promise<string | undefined>;
  onRemove?: (item: AttachmentItem) => void;
  removingId?: string;
  emptyText?: string;
  className?: string;
};

const FAILED = 'Could not open the file.';

/** Named files, one a row; a click opens one. */
export const AttachmentList = ({
  items,
  openItem,
  resolveUrl,
  onRemove,
  removingId,
  emptyText = 'No attachments yet.',
  className = '',
}: Props) => {
  const [openingId, setOpeningId] = useState<string>();
  const [error, setError] = useState('');

  const view = async (item: AttachmentItem) => {
    const url = item.url ?? (await resolveUrl?.(item));
    if (!url) throw new Error(`${item.name} has no address`);
    await openInViewer(url);
  };

  const open = async (item: AttachmentItem) => {
    setError('');
    setOpeningId(item.id);
    try {
      await (openItem ?? view)(item);
    } catch {
      setError(FAILED);
    }
    setOpeningId(undefined);
  };

  if (items.length === 0) return <p className={`text-[13px] text-neutral-500 ${className}`}>{emptyText}</p>;
  return (
    <TipArea placement="top" className={className}>
      <ul className="flex flex-col gap-1.5">
        {items.map(item => (
          <AttachmentRow
            key={item.id}
            item={item}
            isOpening={item.id === openingId}
            isRemoving={item.id === removingId}
            onOpen={() => void open(item)}
            onRemove={onRemove && (() => onRemove(item))}
          />
        ))}
      </ul>
      {error && (
        <p role="alert" className="mt-1.5 text-xs text-danger-500">
          {error}
        </p>
      )}
    </TipArea>
  );
};

type RowProps = {
  item: AttachmentItem;
  isOpening: boolean;
  isRemoving: boolean;
  onOpen: () => void;
  onRemove?: () => void;
};

const AttachmentRow = ({ item: { name, size }, isOpening, isRemoving, onOpen, onRemove }: RowProps) => {
  const isBusy = isOpening || isRemoving;
  return (
    <li className="flex items-center rounded-lg border bg-surface-card hover:bg-neutral-50">
      <button
        type="button"
        title={name}
        disabled={isBusy}
        onClick={onOpen}
        className="flex min-w-0 flex-1 cursor-pointer items-center gap-2.5 rounded-lg px-2.5 py-2 text-left focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-default"
      >
        <File size={16} aria-hidden className="shrink-0 text-neutral-400" />
        <span className="min-w-0 flex-1">
          <span className="block truncate text-[13px] font-medium text-neutral-900">{name}</span>
          {size && <span className="block text-xs text-neutral-500">{size}</span>}
        </span>
        <RowIcon isBusy={isOpening}>
          <ExternalLink size={14} aria-hidden className="text-neutral-400" />
        </RowIcon>
      </button>
      {onRemove && (
        <button
          type="button"
          data-tip="Remove attachment"
          aria-label={`Remove attachment ${name}`}
          disabled={isBusy}
          onClick={onRemove}
          className="mr-1 cursor-pointer rounded p-1.5 text-neutral-400 hover:text-danger-500 focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-default"
        >
          <RowIcon isBusy={isRemoving}>
            <Trash2 size={14} aria-hidden />
          </RowIcon>
        </button>
      )}
    </li>
  );
};

const RowIcon = ({ isBusy, children }: { isBusy: boolean; children: ReactNode }) => (
  <span className="grid size-4 shrink-0 place-items-center">
    {isBusy ? <Spinner size="small" /> : children}
  </span>
);
