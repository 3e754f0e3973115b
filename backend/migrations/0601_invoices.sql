create table invoices (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  invoice_number text not null,
  client_id uuid,
  -- Who is billed, by the name of that time.
  client_name text not null,
  source text not null default 'firm' check (source in ('firm', 'circle')),
  -- The work that it was made from.
  task_id uuid,
  items jsonb not null,
  subtotal numeric(14, 2) not null,
  tax_rate numeric(5, 2) not null,
  tax_amount numeric(14, 2) not null,
  total_amount numeric(14, 2) not null,
  due_on date,
  notes text,
  status text not null default 'DRAFT' check (status in ('DRAFT', 'SENT', 'OVERDUE', 'PAID', 'CANCELLED')),
  created_by_user_id uuid,
  created_at timestamptz not null default now(),
  paid_at timestamptz,
  unique (firm_id, invoice_number),
  unique (firm_id, id),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete set null (client_id),
  foreign key (firm_id, task_id) references tasks (firm_id, id) on delete set null (task_id),
  foreign key (firm_id, created_by_user_id) references members on delete set null (created_by_user_id)
);
create index on invoices (firm_id, created_at desc);
create index on invoices (firm_id, client_id);
create unique index one_invoice_for_a_task on invoices (firm_id, task_id) where status <> 'CANCELLED';
select keep_within_firm('invoices');
