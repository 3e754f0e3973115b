-- Who was in the call, but not in its room, when somebody last looked.
alter table huddles add column missing_ids uuid[] not null default '{}';
