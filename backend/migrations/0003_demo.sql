-- Which parts of the demo data are in, so that each is added once.
create table demo_parts (
  name text primary key,
  added_at timestamptz not null default now()
);
select keep_from_members('demo_parts');
