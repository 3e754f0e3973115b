-- Numbers of drafts that were deleted. The next invoice takes the smallest of them, so that none is missing in the end.
create table free_invoice_numbers (
  firm_id uuid not null references firms on delete cascade,
  number integer not null,
  primary key (firm_id, number)
);
select keep_within_firm('free_invoice_numbers');

alter table invoices
  add column sent_at timestamptz,
  -- Some goods and services have rates of more decimals.
  alter column tax_rate type numeric;
