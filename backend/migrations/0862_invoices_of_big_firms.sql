-- For bills to other firms: the outsourced task that they charge for.
alter table invoices add column circle_requirement_id uuid;

-- With a hundred thousand invoices in a firm, each filter, its count and its pages read an index of their own.
drop index invoices_firm_id_created_at_idx;
create index invoices_by_day on invoices (firm_id, created_at, id);
create index invoices_by_status on invoices (firm_id, status, created_at, id);
create index invoices_of_circle on invoices (firm_id, created_at, id) where source = 'circle';
drop index invoices_firm_id_client_id_idx;
create index invoices_by_client on invoices (firm_id, client_id, created_at, id);

-- The same word can be made of different characters, above all in Indian scripts. What is searched holds one form only.
alter table invoices add column search_text text not null
  generated always as (lower(normalize(client_name) || E'\n' || invoice_number)) stored;
create index invoices_by_text on invoices using gin (firm_id, search_text gin_trgm_ops);

-- What may become overdue.
create index invoices_to_be_paid on invoices (due_on) where status = 'SENT';
