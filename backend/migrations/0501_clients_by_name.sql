-- Every client has a name: until the portals have told it, the PAN.
update clients set name = coalesce(pan, client_number, 'Client') where name = '';
alter table clients alter column name drop default, add check (name <> '');
drop index clients_by_name;
create index clients_by_name on clients (firm_id, name, id);
