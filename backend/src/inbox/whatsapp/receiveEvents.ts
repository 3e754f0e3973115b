import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import { keepFailure, statusUpdate } from './deliveryFailures.ts';
import { type Arrival, keepArrivals } from './keepArrivals.ts';
import { cloudId } from './cloudInterface.ts';
import { type CloudMessage, cloudMessage, party } from './messageContent.ts';
import { findNumber, setAccountTroubled } from './numbers.ts';

const MANY = 100_000;

/** One part that cannot be read must not keep out the others. */
const readable = <Item>(schema: z.ZodType<Item>) =>
  z
    .array(z.unknown())
    .max(MANY)
    .default([])
    .transform(items =>
      items.flatMap(item => {
        const { data, error } = schema.safeParse(item);
        if (error) console.error('Something from WhatsApp could not be read:', z.prettifyError(error));
        return data === undefined ? [] : [data];
      }),
    );

const contact = z.object({
  wa_id: exactText(200).optional(),
  user_id: exactText(200).optional(),
  profile: z.object({ name: exactText(1000).optional() }).optional(),
});

const value = z.object({
  metadata: z.object({ phone_number_id: cloudId, display_phone_number: exactText(100) }),
  contacts: readable(contact),
  messages: readable(cloudMessage),
  message_echoes: readable(cloudMessage),
  statuses: readable(statusUpdate),
  history: readable(
    z.object({ threads: readable(z.object({ id: party, messages: readable(cloudMessage) })) }),
  ),
});

const webhook = z.object({
  entry: z
    .array(
      z.object({
        id: exactText(100),
        changes: z.array(z.object({ field: exactText(100), value: z.unknown() })).max(MANY),
      }),
    )
    .max(MANY),
});

/** The firm has ended the connection on its phone or at Facebook. */
const ending = z.object({
  event: z.enum(['ACCOUNT_DELETED', 'ACCOUNT_OFFBOARDED', 'PARTNER_REMOVED', 'PARTNER_APP_UNINSTALLED']),
  waba_info: z.object({ waba_id: cloudId }).optional(),
});

/** Keeps what WhatsApp tells of all firms' numbers. It tells again what was not answered, so all of it may come twice. */
export const receiveEvents = async (body: unknown) => {
  for (const { id, changes } of webhook.safeParse(body).data?.entry ?? [])
    for (const change of changes) {
      const ended = change.field === 'account_update' && ending.safeParse(change.value).data;
      if (ended) await setAccountTroubled(ended.waba_info?.waba_id ?? id);
      const { data } = value.safeParse(change.value);
      const number = data && (await findNumber(data.metadata.phone_number_id));
      if (!number) continue;
      await keepArrivals(number, arrivalsOf(change.field, data));
      for (const status of data.statuses) await keepFailure(number, status);
    }
};

const recipientOf = ({ to, to_user_id: userId }: CloudMessage) => to ?? userId;

const arrivalsOf = (field: string, told: z.infer<typeof value>): Arrival[] => {
  const ownNumber = told.metadata.display_phone_number.replaceAll(/\D/g, '');
  const isOwn = ({ from }: CloudMessage) => from === ownNumber;
  const isNew = field !== 'history';
  return [
    ...told.messages.map((message): Arrival => {
      const sender = message.from ?? message.from_user_id;
      const known = told.contacts.find(
        ({ wa_id: id, user_id: userId }) => sender === id || sender === userId,
      );
      return isOwn(message)
        ? { message, contact: recipientOf(message), isOwn: true, isNew }
        : { message, contact: sender, name: known?.profile?.name, isOwn: false, isNew };
    }),
    // What the firm writes on its phone.
    ...told.message_echoes.map(message => ({ message, contact: recipientOf(message), isOwn: true, isNew })),
    ...told.history
      .flatMap(({ threads }) => threads)
      .flatMap(thread =>
        thread.messages.map(message => ({ message, contact: thread.id, isOwn: isOwn(message), isNew })),
      ),
  ];
};
