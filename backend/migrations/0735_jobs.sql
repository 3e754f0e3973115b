-- Long and timed work. The tables in here belong to the library that runs it, which makes and changes them itself.
create schema jobs;
grant usage on schema jobs to morvela_system;
alter default privileges in schema jobs grant select, insert, update, delete on tables to morvela_system;

-- How far a job has come, for those who wait for it and for whoever goes on with it.
create table job_progress (
  job_id uuid primary key,
  firm_id uuid not null references firms on delete cascade,
  progress jsonb not null,
  saved_at timestamptz not null default now()
);
create index on job_progress (saved_at);
select keep_within_firm('job_progress');
