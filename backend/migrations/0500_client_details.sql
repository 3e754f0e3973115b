alter table clients
  add column contact_person text,
  add column group_name text,
  add column address text,
  add column plot_flat_no text,
  add column building text,
  add column street text,
  add column area text,
  add column district text,
  add column pin_code text,
  add column nature_of_business text,
  add column authorized_signatory text,
  add column date_of_birth_or_incorporation date,
  add column bank_name text,
  add column bank_branch text,
  add column bank_account_number text,
  add column bank_account_type text,
  -- What each portal holds for the client, by the portal's own captions.
  add column portal_profiles jsonb not null default '{}',
  -- Null for a client whose details the portals were never asked for.
  add column enrichment_status text
    check (enrichment_status in ('QUEUED', 'PENDING', 'IN_PROGRESS', 'COMPLETED', 'PARTIAL', 'FAILED')),
  -- In lower case, since comparing without regard to case is slow.
  add column search_text text not null
    generated always as (lower(name || E'\n' || coalesce(email, '') || E'\n' || coalesce(phone, ''))) stored;

-- Clients whose name is not known yet come last.
create index clients_by_name on clients (firm_id, (name = ''), name, id);
create index clients_by_text on clients using gin (firm_id, search_text gin_trgm_ops);

-- The clients' logins to the government portals. Passwords are encrypted by whoever writes them.
create table client_credentials (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  client_id uuid not null,
  portal_type text not null check (portal_type in ('GST', 'INCOME_TAX')),
  username text not null,
  password text not null,
  is_active boolean not null default true,
  last_rotated_at timestamptz,
  created_at timestamptz not null default now(),
  unique (firm_id, client_id, portal_type),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
select keep_within_firm('client_credentials');

-- The clients' own way into the client portal, by the e-mail address on their record.
create table client_logins (
  firm_id uuid not null,
  client_id uuid not null,
  password_hash text not null,
  -- True once the client has replaced the temporary one.
  is_own_password boolean not null default false,
  primary key (firm_id, client_id),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
select keep_within_firm('client_logins');
