import type { MessageStructureObject } from 'imapflow';
import PostalMime from 'postal-mime';
import { cleanFileName, mimeTypeOf } from '../../assets/fileNames.ts';
import { isTangled, textOfMail } from '../textOfMail.ts';
import type { MailTexts, TextPart } from './mailboxTables.ts';

export type MailFile = {
  id: string;
  filename: string;
  mimeType: string;
  size: number;
  contentId: string | null;
};

export type MailContent = { body: string; isHtml: boolean };
export type SentText = { text: TextPart; bytes: Uint8Array };

/** A mail's text, once or twice, and everything else in it as files. */
export const partsOf = (structure: MessageStructureObject | undefined) => {
  const texts: MailTexts = {};
  const files: MailFile[] = [];
  for (const leaf of leavesOf(structure ?? { type: 'text/plain' })) {
    const kind = textKindOf(leaf);
    if (kind && !texts[kind]) texts[kind] = toTextPart(leaf);
    else files.push(toFile(leaf));
  }
  return { texts, files };
};

const leavesOf = (node: MessageStructureObject): MessageStructureObject[] =>
  node.type.startsWith('multipart/') ? (node.childNodes ?? []).flatMap(leavesOf) : [node];

const textKindOf = ({ type, disposition }: MessageStructureObject) => {
  if (disposition === 'attachment') return null;
  return ({ 'text/plain': 'plain', 'text/html': 'html' } as const)[type] ?? null;
};

const toTextPart = ({
  part = '1',
  type,
  encoding = '7bit',
  parameters = {},
}: MessageStructureObject): TextPart => ({
  part,
  type,
  encoding,
  parameters,
});

const toFile = (leaf: MessageStructureObject): MailFile => {
  const { part = '1', type, parameters, dispositionParameters, encoding, size = 0, id } = leaf;
  const named = dispositionParameters?.filename ?? parameters?.name ?? leaf.envelope?.subject;
  const ending = type === 'message/rfc822' ? '.eml' : '';
  const filename = cleanFileName(
    named ? named + (named.endsWith(ending) ? '' : ending) : `part-${part}${ending}`,
  );
  return {
    id: part,
    filename,
    mimeType: mimeTypeOf(type, filename),
    // Four characters stand for three bytes, with an end of line behind every 76.
    size: encoding === 'base64' ? Math.floor((size * 57) / 78) : size,
    contentId: id?.replaceAll(/[<>]/g, '') ?? null,
  };
};

/** A page that would bring its reader's window to a standstill comes as its words alone. */
export const contentOf = async ({ text, bytes }: SentText): Promise<MailContent> => {
  const body = await decodeText(text, bytes);
  const isHtml = text.type === 'text/html';
  return isHtml && isTangled(body)
    ? { body: textOfMail(body, body.length), isHtml: false }
    : { body, isHtml };
};

/** Whatever alphabet and encoding it was sent in. */
export const decodeText = async ({ type, encoding, parameters }: TextPart, bytes: Uint8Array) => {
  const written = Object.entries(parameters).map(
    ([name, value]) => `; ${name}="${value.replaceAll(/["\\\r\n]/g, '')}"`,
  );
  const head = `Content-Type: ${type}${written.join('')}\r\nContent-Transfer-Encoding: ${encoding}\r\n\r\n`;
  const { text, html } = await PostalMime.parse(Buffer.concat([Buffer.from(head), bytes]));
  return (type === 'text/html' ? html : text)?.replaceAll('\0', '').toWellFormed() ?? '';
};
