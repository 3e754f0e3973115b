import { formatFileSize } from '../formatters/formatFileSize.ts';
import type { AttachmentItem } from './AttachmentList.tsx';

/** A file that came with a message. */
export type EmailAttachment = { id: string; filename: string; size?: number };

/** They have no address of their own: whoever lists them says how they open. */
export const toAttachmentItems = (attachments: readonly EmailAttachment[]): AttachmentItem[] =>
  attachments.map(({ id, filename, size }) => ({
    id,
    name: filename,
    size: formatFileSize(size) || undefined,
  }));
