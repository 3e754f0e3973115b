import { exactText } from '@morvela/contract/texts';
import { and, eq } from 'drizzle-orm';
import { z } from 'zod';
import { inFirm } from '../../database/database.ts';
import { notFound } from '../../http/refusals.ts';
import { defineJob } from '../../jobs/jobs.ts';
import { inboxAttachments, inboxMessages } from '../inboxTables.ts';
import { askWhatsApp, downloadFromWhatsApp, WhatsAppFailure } from './cloudInterface.ts';
import { asNumber } from './numbers.ts';

type FilePlace = { messageId: string; id: string };

const isAt = (firmId: string, { messageId, id }: FilePlace) =>
  and(
    eq(inboxAttachments.firmId, firmId),
    eq(inboxAttachments.messageId, messageId),
    eq(inboxAttachments.id, id),
  );

const file = z.object({ url: exactText(5000) });

/** Brings a file here and answers its bytes. WhatsApp keeps it for a week. */
const bringFile = async ({ firmId }: { firmId: string }, place: FilePlace) => {
  const [found] = await inFirm({ firmId }, tx =>
    tx
      .select({
        remoteId: inboxAttachments.remoteId,
        content: inboxAttachments.content,
        accountId: inboxMessages.accountId,
      })
      .from(inboxAttachments)
      .innerJoin(
        inboxMessages,
        and(eq(inboxMessages.firmId, firmId), eq(inboxMessages.id, inboxAttachments.messageId)),
      )
      .where(isAt(firmId, place)),
  );
  if (!found) return null;
  const { remoteId, accountId } = found;
  if (!remoteId || !accountId) return found.content;
  const content = await asNumber({ firmId }, accountId, async ({ phoneNumberId, token }) => {
    const { url } = await askWhatsApp(`${remoteId}?phone_number_id=${phoneNumberId}`, file, { token });
    return downloadFromWhatsApp(url, token);
  });
  await inFirm({ firmId }, tx =>
    tx
      .update(inboxAttachments)
      .set({ content, size: content.length, remoteId: null })
      .where(isAt(firmId, place)),
  );
  return content;
};

/** For somebody who opens it before the job has brought it, or after that has failed. */
export const openRemoteFile = async (firm: { firmId: string }, place: FilePlace) => {
  try {
    return await bringFile(firm, place);
  } catch (error) {
    if (!(error instanceof WhatsAppFailure)) throw error;
    throw notFound(
      'WhatsApp does not hand out this file at the moment. It is in the app on the firm’s phone.',
    );
  }
};

export const fetchWhatsAppFile = defineJob('fetch-whatsapp-file', (run, place: FilePlace) =>
  bringFile(run, place),
);
