-- The accounts that a firm's clients pay into.
create table bank_accounts (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  label text not null,
  bank_name text not null,
  bank_branch text,
  account_type text check (account_type in ('CURRENT', 'SAVINGS', 'OD', 'CC')),
  -- Encrypted; the last digits stand beside it to be shown.
  account_number text not null,
  last_digits text not null,
  ifsc text not null,
  upi_id text,
  is_default boolean not null default false,
  created_at timestamptz not null default now(),
  -- Invoices of earlier days may still name it.
  deleted_at timestamptz,
  unique (firm_id, id)
);
create unique index one_default_bank_account on bank_accounts (firm_id) where is_default;
select keep_within_firm('bank_accounts');

alter table clients add foreign key (firm_id, default_bank_account_id) references bank_accounts (firm_id, id)
  on delete set null (default_bank_account_id);
