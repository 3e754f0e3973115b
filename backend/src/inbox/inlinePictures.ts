import { isShown } from '../assets/fileNames.ts';
import type { InboxMessageRow } from './inboxTables.ts';
import { type MessageFile, readFileOf } from './messageFiles.ts';

const MOST_BYTES = 5 * 1024 * 1024;

/** A page names the pictures that came with it. They are put into it; all other files stay beside it. */
export const showPictures = async (message: InboxMessageRow, page: string, files: MessageFile[]) => {
  let [body, left] = [page, MOST_BYTES];
  const others: MessageFile[] = [];
  for (const file of files) {
    const { contentId, mimeType, size } = file;
    const isPicture = contentId && mimeType.startsWith('image/') && isShown(mimeType);
    const name = `cid:${contentId}`;
    if (!isPicture || size > left || !body.includes(name)) {
      others.push(file);
      continue;
    }
    left -= size;
    const { content } = await readFileOf(message, message.id, file.id);
    body = body.replaceAll(name, () => `data:${mimeType};base64,${content.toString('base64')}`);
  }
  return { body, files: others };
};
