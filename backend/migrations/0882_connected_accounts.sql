-- The mailboxes and WhatsApp numbers whose messages reach the firm's inbox.
create table connected_accounts (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  provider text not null check (provider in ('gmail', 'outlook', 'yahoo', 'whatsapp')),
  -- The address or number, as people know it.
  label text not null,
  status text not null default 'active',
  connected_at timestamptz not null default now(),
  unique (firm_id, provider, label),
  unique (firm_id, id)
);
select keep_within_firm('connected_accounts');
