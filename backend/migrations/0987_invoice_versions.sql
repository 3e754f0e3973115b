-- Who saves a draft that a colleague has changed meanwhile is told so first.
alter table invoices add column version integer not null default 0;
