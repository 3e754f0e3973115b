-- A window names each try to make a task, so that another try finds what the first one made.
alter table tasks add column try_id text;
