-- A client may be known by the PAN alone until the portals have told the name. What was not sent yet takes the new one.
create function name_drafts_anew() returns trigger language plpgsql as $$
begin
  update invoices set client_name = new.name
  where firm_id = new.firm_id and client_id = new.id and status = 'DRAFT';
  return null;
end $$;
create trigger name_drafts_anew after update of name on clients
  for each row when (old.name <> new.name) execute function name_drafts_anew();
