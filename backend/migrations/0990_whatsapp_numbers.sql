-- The numbers among the connected accounts, as WhatsApp knows them.
create table whatsapp_numbers (
  account_id uuid primary key,
  firm_id uuid not null references firms on delete cascade,
  business_account_id text not null,
  -- Names the number in everything that WhatsApp tells. A number belongs to one firm.
  phone_number_id text not null unique,
  -- Encrypted by whoever writes it.
  token text not null,
  foreign key (firm_id, account_id) references connected_accounts (firm_id, id) on delete cascade
);
select keep_within_firm('whatsapp_numbers');

-- The file's id at the provider, as long as its bytes are only there.
alter table inbox_attachments add column remote_id text;

-- Why a message that the firm sent did not arrive.
alter table inbox_messages add column failure text;
