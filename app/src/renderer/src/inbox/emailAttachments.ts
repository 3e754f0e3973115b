import type { EmailAttachment } from '@morvela/contract/inbox';
import { formatFileSize } from '../formatters/formatFileSize.ts';
import type { AttachmentItem } from './AttachmentList.tsx';

/** They have no address of their own: whoever lists them says how they open. */
export const toAttachmentItems = (attachments: readonly EmailAttachment[]): AttachmentItem[] =>
  attachments.map(({ id, filename, size }) => ({
    id,
    name: filename,
    size: formatFileSize(size) || undefined,
  }));
