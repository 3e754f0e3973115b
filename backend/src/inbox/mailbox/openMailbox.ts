import { ImapFlow } from 'imapflow';
import { Refusal } from '../../http/refusals.ts';
import { settings } from '../../settings.ts';
import { loginOf, type Mailbox, MailboxRefused } from './credentials.ts';

const PATIENCE_MS = 12_000;
const SILENCE_MS = 5 * 60_000;
/** Some providers and routers forget a line that is silent for longer. */
const LONGEST_IDLE_MS = 4 * 60_000;

export const openMailbox = async (mailbox: Mailbox) => {
  const { protocol, hostname, port } = new URL(settings.mailboxes[mailbox.provider].imapUrl);
  const client = new ImapFlow({
    host: hostname,
    port: Number(port),
    secure: protocol === 'imaps:',
    auth: loginOf(mailbox),
    logger: false,
    disableAutoIdle: true,
    maxIdleTime: LONGEST_IDLE_MS,
    connectionTimeout: PATIENCE_MS,
    greetingTimeout: PATIENCE_MS,
    socketTimeout: SILENCE_MS,
  });
  // The line's end ends whatever waits on it; unheard, the event would end the process.
  client.on('error', () => undefined);
  try {
    await client.connect();
    return client;
  } catch (error) {
    client.close();
    if (error instanceof Error && 'authenticationFailed' in error) throw new MailboxRefused();
    throw new Refusal(503, 'The mail server does not answer. Please try again in a moment.');
  }
};
