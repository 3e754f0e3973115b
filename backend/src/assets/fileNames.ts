import { FILE_NAME_MAX_LENGTH } from '@morvela/contract/assets';
import { extname } from 'node:path';

const LONGEST_NAME = 150;

/** A name that is safe to show and to save under: no folders, nothing invisible, nothing that a system forbids. */
export const cleanFileName = (name: string) => {
  // Of a longer one, its end: a mail's may have any length, and to put thousands of accents in order takes seconds.
  const end = name.slice(-FILE_NAME_MAX_LENGTH).normalize('NFC');
  const cleaned = (end.split(/[/\\]/).at(-1) ?? '')
    // Among the invisible ones are marks that turn the reading direction, so that "fdp.exe" reads "exe.pdf". The two
    // joiners stay: Indian scripts need them.
    .replaceAll(/[\p{Cc}\p{Zl}\p{Zp}\p{Cs}]|(?![\u200C\u200D])\p{Cf}/gu, '')
    .replaceAll(/[<>:"|?*]/g, '_')
    .replaceAll(/^[\s.]+|(?<![\s.])[\s.]+$/g, '');
  const characters = Array.from(cleaned);
  if (characters.length <= LONGEST_NAME) return cleaned || 'file';
  const ending = extname(cleaned).slice(0, 10);
  return characters.slice(0, LONGEST_NAME - ending.length).join('') + ending;
};

/** What a browser may show by itself. All of it is dead matter: no page, nothing with a script. */
const SHOWN_TYPES: Partial<Record<string, string>> = {
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
  '.txt': 'text/plain',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.webm': 'audio/webm',
  '.m4a': 'audio/mp4',
  '.mp4': 'video/mp4',
};
const shownTypes = new Set(Object.values(SHOWN_TYPES));

export const isShown = (mimeType: string) => shownTypes.has(mimeType);

/** The type that the sender names; some systems know none, and then the name's ending tells. */
export const mimeTypeOf = (named: string, fileName: string) => {
  const type = named.split(';', 1)[0]?.trim().toLowerCase() ?? '';
  if (/^[\w.+-]+\/[\w.+-]+$/.test(type)) return type;
  return SHOWN_TYPES[extname(fileName).toLowerCase()] ?? 'application/octet-stream';
};
