alter table firms
  add column owner_full_name text,
  add column email_id text,
  add column mobile_number text,
  -- Codes of the firm's areas of expertise.
  add column categories text[] not null default '{}',
  add column firm_pan text,
  add column gstin text,
  add column icai_firm_reg_no text,
  add column legal_constitution text check (legal_constitution in ('SOLE', 'PARTNERSHIP', 'LLP', 'COMPANY')),
  add column year_established integer,
  -- Lines, separated by line feeds.
  add column office_address text,
  add column city text,
  add column state text,
  add column pin_code text,
  add column partnership_deed_key uuid,
  add column certificate_of_practice_key uuid,
  add column business_registration_key uuid,
  add column address_proof_key uuid,
  add foreign key (id, partnership_deed_key) references assets (firm_id, id)
    on delete set null (partnership_deed_key),
  add foreign key (id, certificate_of_practice_key) references assets (firm_id, id)
    on delete set null (certificate_of_practice_key),
  add foreign key (id, business_registration_key) references assets (firm_id, id)
    on delete set null (business_registration_key),
  add foreign key (id, address_proof_key) references assets (firm_id, id)
    on delete set null (address_proof_key);
