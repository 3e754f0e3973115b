import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import { cleanFileName, mimeTypeOf } from '../../assets/fileNames.ts';
import { cloudId } from './cloudInterface.ts';

const someText = exactText(100_000);
const media = z.object({
  id: cloudId,
  mime_type: exactText(200).default(''),
  caption: someText.optional(),
  filename: exactText(1000).optional(),
  voice: z.boolean().optional(),
});
const title = z.object({ title: someText });

/** Somebody's number, which comes with a plus or without, or the id of who hides theirs. */
export const party = exactText(200).transform(id => id.replace(/^\+/, ''));

/** A message as WhatsApp tells it. Its type names the part that holds the content. */
export const cloudMessage = z.object({
  id: exactText(400).min(1),
  from: party.optional(),
  from_user_id: party.optional(),
  to: party.optional(),
  to_user_id: party.optional(),
  timestamp: z.coerce.number().int().positive().max(99_999_999_999),
  type: exactText(100),
  text: z.object({ body: someText }).optional(),
  image: media.optional(),
  video: media.optional(),
  audio: media.optional(),
  sticker: media.optional(),
  document: media.optional(),
  location: z
    .object({
      latitude: z.number(),
      longitude: z.number(),
      name: someText.optional(),
      address: someText.optional(),
    })
    .optional(),
  contacts: z
    .array(
      z.object({
        name: z.object({ formatted_name: someText }),
        phones: z
          .array(z.object({ phone: exactText(100).optional() }))
          .max(100)
          .default([]),
      }),
    )
    .max(300)
    .optional(),
  button: z.object({ text: someText }).optional(),
  interactive: z.object({ button_reply: title.optional(), list_reply: title.optional() }).optional(),
  reaction: z.object({ emoji: exactText(100).optional() }).optional(),
  system: z.object({ body: someText }).optional(),
});
export type CloudMessage = z.infer<typeof cloudMessage>;

export const ONLY_ON_PHONE = 'This message can only be seen in the WhatsApp app on the firm’s phone.';

type Content = { text: string; file?: { remoteId: string; filename: string; mimeType: string } };

/** Null for what is no message of its own, such as a reaction that was taken back. */
export const contentOf = (message: CloudMessage): Content | null => {
  const { text, location, contacts, button, interactive, reaction, system } = message;
  const file = fileOf(message);
  if (file) return file;
  if (text) return { text: text.body };
  if (location) {
    const place = `${location.latitude},${location.longitude}`;
    const lines = [location.name, location.address, `https://maps.google.com/?q=${place}`];
    return { text: lines.filter(Boolean).join('\n') };
  }
  if (contacts)
    return {
      text: contacts
        .map(({ name, phones }) => [name.formatted_name, ...phones.map(({ phone }) => phone)].join('\n'))
        .join('\n\n'),
    };
  if (reaction) return reaction.emoji ? { text: reaction.emoji } : null;
  const answer = button?.text ?? interactive?.button_reply?.title ?? interactive?.list_reply?.title;
  return { text: answer ?? system?.body ?? ONLY_ON_PHONE };
};

const fileOf = ({ image, video, audio, sticker, document }: CloudMessage): Content | null => {
  const sent = image ?? video ?? audio ?? sticker ?? document;
  if (!sent) return null;
  const kind =
    (image && 'Photo') ??
    (video && 'Video') ??
    (sticker && 'Sticker') ??
    (audio?.voice ? 'Voice message' : 'File');
  const ending = /\/([\w-]+)/.exec(sent.mime_type)?.[1];
  const filename = cleanFileName(sent.filename || (ending ? `${kind}.${ENDINGS[ending] ?? ending}` : kind));
  const mimeType = mimeTypeOf(sent.mime_type, filename);
  return { text: sent.caption ?? '', file: { remoteId: sent.id, filename, mimeType } };
};

const ENDINGS: Partial<Record<string, string>> = { jpeg: 'jpg', mpeg: 'mp3', plain: 'txt' };
