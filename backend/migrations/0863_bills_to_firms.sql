-- Who is billed for work done for another firm. They see the invoice once it was sent.
alter table invoices add column recipient_firm_id uuid references firms on delete set null;
create index invoices_to_firms on invoices (recipient_firm_id, sent_at) where recipient_firm_id is not null;
