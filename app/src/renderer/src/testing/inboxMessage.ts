import type { InboxMessageItem } from '@morvela/contract/inbox';

let clock = Date.parse('2027-01-04T10:00:00.000Z');

/** A mail as the backend lists it. Each is newer than the ones before it. */
export const mail = (
  id: string,
  sender: string,
  changes: Partial<InboxMessageItem> = {},
): InboxMessageItem => ({
  id,
  channel: 'email',
  sender,
  subject: `Letter ${id}`,
  time: new Date((clock += 60_000)).toISOString(),
  preview: `${sender} writes`,
  unread: false,
  isDm: false,
  isIgnored: false,
  threadId: '',
  direction: 'inbound',
  sourceLabel: 'office@rao.example',
  ...changes,
});
