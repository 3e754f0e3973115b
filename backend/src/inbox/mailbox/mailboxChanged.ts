import { everywhere } from '../../shared/sharedState.ts';

let look = (_accountId: string) => {};

/** For whoever looks after the mailboxes here. */
export const onMailboxChanged = (act: typeof look) => {
  look = act;
};

/** Something changed here that its mailbox should know, or the account itself did. */
export const mailboxChanged = everywhere('mailbox-changed', (accountId: string) => look(accountId));
