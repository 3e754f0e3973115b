import { saveDownload } from '../assets/saveDownload.ts';
import type { AttachmentItem } from '../inbox/AttachmentList.tsx';
import { inboxApi } from '../inbox/inboxApi.ts';
import { store } from '../store/store.ts';

/** The bytes of a file that came with a message. They stay with whoever asked: the store keeps no client's documents. */
export const fetchAttachment = async (messageId: string, attachmentId: string): Promise<Blob> => {
  const { downloadAttachment } = inboxApi.endpoints;
  return store.dispatch(downloadAttachment.initiate({ messageId, attachmentId }, { track: false })).unwrap();
};

export const saveAttachment = async (messageId: string, { id, name }: AttachmentItem) =>
  saveDownload(await fetchAttachment(messageId, id), name);
