-- Firms that only look around: nothing of theirs reaches a real portal.
alter table firms add column is_demo boolean not null default false;

-- Visits to the portals for a client's notices.
create table client_notice_syncs (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  client_id uuid not null,
  portal_type text not null check (portal_type in ('GST', 'INCOME_TAX')),
  status text check (status in ('success', 'auth_failed', 'captcha_required', 'mfa_required', 'error')),
  message text,
  notices_found integer not null default 0,
  notices_new integer not null default 0,
  started_at timestamptz not null default now(),
  completed_at timestamptz,
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
create index on client_notice_syncs (firm_id, client_id, started_at desc);
select keep_within_firm('client_notice_syncs');

-- What a portal shows again is the same notice.
create unique index one_notice_for_a_reference on client_notices (firm_id, client_id, portal_type, notice_ref)
  where notice_ref is not null;

-- Rows of files that clients are made from. They hold passwords, so they are encrypted by whoever writes them, and gone
-- once the clients exist.
create table client_imports (
  job_id uuid primary key,
  firm_id uuid not null references firms on delete cascade,
  user_id uuid not null,
  total_rows integer not null,
  rows text,
  created_at timestamptz not null default now()
);
select keep_within_firm('client_imports');
