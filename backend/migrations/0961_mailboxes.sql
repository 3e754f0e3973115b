alter table connected_accounts
  -- Encrypted by whoever writes it: a password or the keys of a sign-in.
  add column credentials text,
  -- Only processes of this group look after the account, one at a time.
  add column job_group text not null default '',
  add column followed_by uuid,
  add column followed_until timestamptz;

alter table inbox_messages
  -- The message itself stays in the mailbox; here are only the facts for the list.
  add column is_remote boolean not null default false,
  -- Read here, and the mailbox doesn't know it yet.
  add column is_mark_pending boolean not null default false;

-- Null for what stays in the mailbox.
alter table inbox_attachments alter column content drop not null;
-- By which the mail's own page shows a picture.
alter table inbox_attachments add column content_id text;

-- Numbers count as long as the mailbox keeps its validity.
create table mailbox_folders (
  firm_id uuid not null,
  account_id uuid not null,
  folder text not null check (folder in ('inbox', 'sent')),
  validity text not null,
  primary key (firm_id, account_id, folder),
  foreign key (firm_id, account_id) references connected_accounts (firm_id, id) on delete cascade
);
select keep_within_firm('mailbox_folders');

-- Where messages lie. Two copies of one message are one message.
create table mailbox_mails (
  firm_id uuid not null,
  account_id uuid not null,
  folder text not null,
  uid bigint not null,
  message_id text not null,
  -- The parts of the mail that hold its text.
  texts jsonb not null,
  primary key (firm_id, account_id, folder, uid),
  foreign key (firm_id, account_id, folder) references mailbox_folders on delete cascade,
  foreign key (firm_id, message_id) references inbox_messages (firm_id, id) on delete cascade
);
create index on mailbox_mails (firm_id, message_id);
select keep_within_firm('mailbox_mails');
