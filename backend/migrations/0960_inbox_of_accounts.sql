alter table connected_accounts
  -- Belongs to a demo firm: its messages are here alone, and nobody outside hears an answer.
  add column is_embedded boolean not null default false;

alter table inbox_messages
  add column account_id uuid,
  -- Where an answer goes: a mail address or a phone number.
  add column sender_address text,
  -- Ids that mails carry through the world. An answer names the one that it answers.
  add column header_id text,
  add column answers_header_id text,
  -- In lower case and normal form. Of a long text only its beginning is searched.
  add column search_text text not null generated always as (lower(normalize(
    sender || E'\n' || coalesce(sender_address, '') || E'\n' || coalesce(recipients, '') || E'\n' ||
    coalesce(subject, '') || E'\n' || preview || E'\n' || left(body, 20000)))) stored,
  add foreign key (firm_id, account_id) references connected_accounts (firm_id, id) on delete set null (account_id);

-- Mails that the firm sent stand in their conversations, not in the list.
create index inbox_as_listed on inbox_messages (firm_id, sent_at desc, id desc)
  where channel = 'whatsapp' or direction = 'inbound';
create index inbox_by_text on inbox_messages using gin (firm_id, search_text gin_trgm_ops);
create index inbox_by_thread on inbox_messages (firm_id, thread_id, sent_at);
create index inbox_by_account on inbox_messages (firm_id, account_id, sent_at desc);
