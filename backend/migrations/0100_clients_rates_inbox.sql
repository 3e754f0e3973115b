-- What tasks, clients, finances and the inbox all build on. Each of them extends its own tables in later files.

-- The last number given out in a firm, by kind: 'task', 'client', 'invoice'.
create table firm_numbers (
  firm_id uuid not null references firms on delete cascade,
  kind text not null,
  last_number integer not null,
  primary key (firm_id, kind)
);
select keep_within_firm('firm_numbers');

create table clients (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  client_number text,
  -- Empty until the portals have told the name.
  name text not null default '',
  type text not null default 'COMPANY' check (type in ('INDIVIDUAL', 'COMPANY')),
  is_active boolean not null default true,
  source text not null default 'MANUAL',
  email text,
  phone text,
  pan text,
  -- Encrypted by whoever writes it.
  gstin text,
  gst_registration_date date,
  cin_or_llp_number text,
  city text,
  state text,
  assigned_to_user_id uuid,
  created_by_user_id uuid,
  created_at timestamptz not null default now(),
  unique (firm_id, client_number),
  unique (firm_id, id),
  -- Tasks keep the client's name beside its id, to sort by it quickly; a new name reaches them through this.
  unique (firm_id, id, name),
  foreign key (firm_id, assigned_to_user_id) references members (firm_id, user_id)
    on delete set null (assigned_to_user_id),
  foreign key (firm_id, created_by_user_id) references members (firm_id, user_id)
    on delete set null (created_by_user_id)
);
create index on clients (firm_id, assigned_to_user_id);
select keep_within_firm('clients');

-- What a tax portal sent to a client.
create table client_notices (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  client_id uuid not null,
  portal_type text not null check (portal_type in ('GST', 'INCOME_TAX')),
  notice_ref text,
  notice_type text,
  subject text,
  authority text,
  assessment_year text,
  financial_year text,
  proceeding_name text,
  issued_on date,
  response_due_on date,
  portal_status text,
  pdf_url text,
  document_url text,
  original_source_link text,
  created_at timestamptz not null default now(),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
create index on client_notices (firm_id, client_id, issued_on desc);
select keep_within_firm('client_notices');

-- The recommended scale of fees: one entry for each service, with an amount for each class of city. An entry without
-- amounts is charged on time spent.
create table global_rate_cards (
  id uuid primary key default gen_random_uuid(),
  position integer not null unique,
  name text not null,
  section text not null,
  subsection text,
  category text,
  billing_type text not null default 'FIXED',
  is_time_based boolean not null default false,
  amount_a integer,
  amount_b integer,
  amount_c integer,
  rate_text text,
  unique (section, name)
);
select share_between_firms('global_rate_cards');
revoke insert, update, delete on global_rate_cards from morvela_member;

-- A firm's own price, or with a client its price for that one; for an entry of the scale, or for a service beside it.
create table rate_cards (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  client_id uuid,
  global_rate_card_id uuid references global_rate_cards on delete cascade,
  name text not null,
  section text,
  category text,
  amount integer not null check (amount between 0 and 9999999),
  created_at timestamptz not null default now(),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
create unique index one_price_for_a_service on rate_cards (firm_id, client_id, global_rate_card_id)
  nulls not distinct where global_rate_card_id is not null;
select keep_within_firm('rate_cards');

-- Which column of the scale counts for the firm; it follows from its address.
alter table firms add column city_class text not null default 'A' check (city_class in ('A', 'B', 'C'));

-- A firm without a row has the defaults.
create table firm_settings (
  firm_id uuid primary key references firms on delete cascade,
  invoice_prefix text not null default 'INV',
  due_days integer not null default 30,
  currency text not null default 'INR' check (currency in ('INR', 'USD')),
  gst_rate numeric(5, 2) not null default 18,
  footer_notes text not null default '',
  is_lut_enabled boolean not null default false,
  lut_number text not null default ''
);
select keep_within_firm('firm_settings');

-- Ids are those of the channel: of WhatsApp messages they begin with "whatsapp-", of mails with their account.
create table inbox_messages (
  firm_id uuid not null references firms on delete cascade,
  id text not null,
  channel text not null check (channel in ('email', 'whatsapp')),
  thread_id text not null default '',
  direction text not null default 'inbound' check (direction in ('inbound', 'outbound')),
  sender text not null,
  recipients text,
  subject text,
  preview text not null default '',
  body text not null default '',
  is_html boolean not null default false,
  sent_at timestamptz not null,
  is_unread boolean not null default true,
  is_dm boolean not null default false,
  is_ignored boolean not null default false,
  primary key (firm_id, id)
);
create index on inbox_messages (firm_id, sent_at desc);
select keep_within_firm('inbox_messages');

create table inbox_attachments (
  firm_id uuid not null,
  message_id text not null,
  id text not null,
  filename text not null,
  mime_type text not null default 'application/octet-stream',
  size integer not null,
  content bytea not null,
  primary key (firm_id, message_id, id),
  foreign key (firm_id, message_id) references inbox_messages (firm_id, id) on delete cascade
);
select keep_within_firm('inbox_attachments');
