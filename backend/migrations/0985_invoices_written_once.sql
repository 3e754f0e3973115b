-- A window that heard no answer asks again, however much later. Then there is still one invoice.
alter table invoices add column request_id uuid;
create unique index one_invoice_for_a_request on invoices (firm_id, created_by_user_id, request_id)
  where request_id is not null;
