import { z } from 'zod';
import { defineJob } from '../../jobs/jobs.ts';
import { askWhatsApp, WhatsAppFailure } from './cloudInterface.ts';
import { asNumber } from './numbers.ts';

/** Codes of a service that is in trouble or could not be reached. */
const PASSING = new Set([0, 1, 2, 4]);

/** What was written before the number was connected. It arrives like new messages, if the firm agreed on its phone. */
export const askForHistory = defineJob(
  'ask-for-whatsapp-history',
  async (run, { accountId }: { accountId: string }) => {
    try {
      await asNumber(run, accountId, ({ phoneNumberId, token }) =>
        askWhatsApp(`${phoneNumberId}/smb_app_data`, z.unknown(), {
          token,
          method: 'POST',
          body: { messaging_product: 'whatsapp', sync_type: 'history' },
        }),
      );
    } catch (error) {
      if (!(error instanceof WhatsAppFailure) || PASSING.has(error.code)) throw error;
      // It is handed out once for each connection.
      console.error('WhatsApp does not send the history of a number:', error.message);
    }
  },
);
