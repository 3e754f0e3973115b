import { z } from 'zod';
import { defineJob } from '../../jobs/jobs.ts';
import { askWhatsApp } from './cloudInterface.ts';
import { asNumber } from './numbers.ts';

/** What was written before the number was connected. It arrives like new messages, if the firm agreed on its phone. */
export const askForHistory = defineJob(
  'ask-for-whatsapp-history',
  (run, { accountId }: { accountId: string }) =>
    asNumber(run, accountId, ({ phoneNumberId, token }) =>
      askWhatsApp(`${phoneNumberId}/smb_app_data`, z.unknown(), {
        token,
        method: 'POST',
        body: { messaging_product: 'whatsapp', sync_type: 'history' },
      }),
    ),
);
