import { z } from 'zod';
import { remember } from './memory.ts';
import { makeTool } from './tools.ts';

export const rememberForLater = makeTool({
  name: 'remember_for_later',
  description:
    'Keeps one short sentence for later chats: about the person who asks (their work, their wishes), or about a client. Of each client the latest sentence counts alone. No numbers that change, and never a password.',
  input: z.object({
    sentence: z.string().trim().min(1).max(300),
    client_id: z.uuid().optional(),
  }),
  // It happens on the side: nobody waits for it.
  step: () => '',
  run: async (member, { sentence, client_id }) => {
    await remember(member, sentence, client_id ?? null);
    return { remembered: true };
  },
});
