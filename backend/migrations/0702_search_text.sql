-- The same word can be made of different characters, above all in Indian scripts. What is searched holds one form only.
alter table tasks drop column search_text;
alter table tasks add column search_text text not null
  generated always as (lower(normalize(title) || E'\n' || 't-' || number)) stored;
create index tasks_by_title on tasks (firm_id, search_text) include (number, status);
create index tasks_by_text on tasks using gin (firm_id, search_text gin_trgm_ops) with (fastupdate = off);

alter table clients drop column search_text;
alter table clients add column search_text text not null
  generated always as (lower(normalize(name) || E'\n' || coalesce(email, '') || E'\n' || coalesce(phone, ''))) stored;
create index clients_by_text on clients using gin (firm_id, search_text gin_trgm_ops);
