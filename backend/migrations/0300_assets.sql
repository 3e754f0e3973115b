-- Files of a firm. Their bytes lie in the data folder, under the id.
create table assets (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  file_name text not null,
  mime_type text not null,
  size integer not null,
  -- Who does not see this task does not see the file either.
  task_id uuid,
  uploaded_by_user_id uuid,
  created_at timestamptz not null default now(),
  -- Null until the sender has said that everything was sent.
  confirmed_at timestamptz,
  unique (firm_id, id),
  foreign key (firm_id, task_id) references tasks (firm_id, id) on delete cascade,
  foreign key (firm_id, uploaded_by_user_id) references members on delete set null (uploaded_by_user_id)
);
create index on assets (task_id);
create index on assets (created_at) where confirmed_at is null;
select keep_within_firm('assets');

-- Whatever takes an asset away, be it the end of its task or of its firm, leaves the id here until the bytes are gone too.
create table discarded_files (id uuid primary key);
select keep_from_members('discarded_files');

create function discard_file() returns trigger language plpgsql security definer set search_path = public as $$
begin
  insert into discarded_files values (old.id);
  return null;
end $$;
create trigger discard_file after delete on assets for each row execute function discard_file();
