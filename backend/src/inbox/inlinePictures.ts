import { isShown } from '../assets/fileNames.ts';
import type { InboxMessageRow } from './inboxTables.ts';
import { type MessageFile, readFileOf } from './messageFiles.ts';

const MOST_BYTES = 5 * 1024 * 1024;

/** Such as "cid:logo@firm.example", in an attribute or in a style. */
const NAMED = /cid:([^\s"'<>()&]+)/g;

/** A page names the pictures that came with it. They are put into it; all other files stay beside it. */
export const showPictures = async (message: InboxMessageRow, page: string, files: MessageFile[]) => {
  const places = new Map<string, number>();
  for (const [, name = ''] of page.matchAll(NAMED)) places.set(name, (places.get(name) ?? 0) + 1);
  const shown = new Map<string, string>();
  const others: MessageFile[] = [];
  let left = MOST_BYTES;
  for (const file of files) {
    const { contentId, mimeType, size } = file;
    const count = places.get(contentId ?? '') ?? 0;
    // A small one that stands in thousands of places would fill the memory.
    const bytes = size * count;
    const isPicture = count > 0 && mimeType.startsWith('image/') && isShown(mimeType);
    if (!contentId || !isPicture || shown.has(contentId) || bytes > left) {
      others.push(file);
      continue;
    }
    left -= bytes;
    const { content } = await readFileOf(message, message.id, file.id);
    shown.set(contentId, `data:${mimeType};base64,${content.toString('base64')}`);
  }
  const body = page.replaceAll(NAMED, (place, name: string) => shown.get(name) ?? place);
  return { body, files: others };
};
