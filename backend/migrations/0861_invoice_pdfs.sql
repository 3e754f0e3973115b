-- What was sent stays as it was, whatever becomes of the addresses and accounts on it.
alter table invoices
  add column pdf_file_id uuid,
  add foreign key (firm_id, pdf_file_id) references assets (firm_id, id) on delete set null (pdf_file_id);
