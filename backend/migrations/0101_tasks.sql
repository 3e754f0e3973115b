-- Lists sort by these in the order given here.
create type task_category as enum ('GST', 'TDS', 'INCOME_TAX', 'MCA', 'LABOUR', 'NOTICE', 'OTHER');
create type task_priority as enum ('CRITICAL', 'HIGH', 'MEDIUM', 'LOW');
create type task_status as enum ('PENDING', 'IN_PROGRESS', 'REVIEW', 'COMPLETED', 'CLOSED', 'NOT_A_TASK');
create type task_source as enum
  ('MANUAL', 'CHAT', 'EMAIL', 'WHATSAPP', 'CALENDAR', 'NOTICE', 'WEBHOOK', 'SYSTEM', 'CIRCLE');

-- As with the text searches of 0001: comparing two of these reveals nothing, and only once the database knows it are
-- the indexes below of use to members.
do $$
begin
  alter function enum_eq(anyenum, anyenum) leakproof;
exception when insufficient_privilege then
  raise warning 'Lists will be slower: only a superuser of the database can mark their operators as leakproof';
end $$;

alter table rate_cards add unique (firm_id, id);

create table tasks (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  number integer not null,
  title text not null,
  description text,
  category task_category,
  financial_year text,
  priority task_priority not null,
  status task_status not null default 'PENDING',
  -- A calendar day in India.
  due_on date,
  client_id uuid,
  client_name text,
  assigned_to_user_id uuid,
  -- Who reviews the assignee's work.
  reported_to_user_id uuid,
  created_by_user_id uuid,
  created_at timestamptz not null default now(),
  -- Set while the task waits for the review that its assignee asked for.
  review_submitted_at timestamptz,
  -- Set while the task is closed or not a task.
  closed_at timestamptz,
  -- Both set while the assignee asks to be relieved of the task.
  reassignment_requested_by_user_id uuid,
  reassignment_reason text,

  is_udin_applicable boolean not null default false,
  udin_number text,

  is_chargeable boolean not null default true,
  -- The service, and the firm's or client's own price for it, with what they said when the task was priced.
  global_rate_card_id uuid references global_rate_cards on delete set null,
  rate_card_id uuid,
  rate_name text,
  rate_section text,
  rate_source text check (rate_source in ('CLIENT', 'FIRM', 'GLOBAL')),
  rate_city_class text,
  rate_amount numeric(12, 2),
  -- Set while another amount replaces the rate's own for this task.
  rate_original_amount numeric(12, 2),
  rate_override_reason text,
  gst_rate numeric(5, 2),

  source task_source not null default 'MANUAL',
  source_ref jsonb,
  -- The one message, notice or deadline that this task was made from: each becomes one task.
  source_key text,
  is_ai_generated boolean not null default false,

  -- What a search looks in and titles are sorted by. In lower case, since comparing without regard to case is slow.
  search_text text not null generated always as (lower(title || E'\n' || 't-' || number)) stored,

  unique (firm_id, id),
  foreign key (firm_id, client_id, client_name) references clients (firm_id, id, name)
    on update cascade on delete set null (client_id, client_name),
  foreign key (firm_id, assigned_to_user_id) references members on delete set null (assigned_to_user_id),
  foreign key (firm_id, reported_to_user_id) references members on delete set null (reported_to_user_id),
  foreign key (firm_id, created_by_user_id) references members on delete set null (created_by_user_id),
  foreign key (firm_id, reassignment_requested_by_user_id) references members
    on delete set null (reassignment_requested_by_user_id),
  foreign key (firm_id, rate_card_id) references rate_cards (firm_id, id) on delete set null (rate_card_id)
) with (
  -- Counting and turning pages read the indexes alone, as long as the table is vacuumed often.
  autovacuum_vacuum_scale_factor = 0.02,
  autovacuum_vacuum_insert_scale_factor = 0.02,
  autovacuum_analyze_scale_factor = 0.02
);
select keep_within_firm('tasks');

-- One for each way of sorting, readable from either end. With number and status in them, neither a total nor the
-- pages that are passed over need the table.
create unique index tasks_by_number on tasks (firm_id, number) include (status);
create index tasks_by_status on tasks (firm_id, status, due_on, number);
create index tasks_by_title on tasks (firm_id, search_text) include (number, status);
create index tasks_by_client on tasks (firm_id, client_name, number) include (status);
create index tasks_by_category on tasks (firm_id, category, number) include (status);
create index tasks_by_source on tasks (firm_id, source, number) include (status);
create index tasks_by_priority on tasks (firm_id, priority, number) include (status);
create index tasks_by_due_day on tasks (firm_id, due_on, number) include (status);
-- Tasks without the day come last in both directions.
create index tasks_by_latest_due_day on tasks (firm_id, due_on desc nulls last, number desc) include (status);
create index tasks_by_latest_closing on tasks (firm_id, closed_at desc nulls last, number desc) include (status);

create index tasks_of_assignee on tasks (firm_id, assigned_to_user_id, number) include (status);
create index tasks_of_reviewer on tasks (firm_id, reported_to_user_id, number) include (status);
create index tasks_of_author on tasks (firm_id, created_by_user_id, number) include (status);
create index tasks_of_client on tasks (firm_id, client_id, number) include (status);
create index tasks_in_review on tasks (firm_id, number) where review_submitted_at is not null;
create index tasks_to_reassign on tasks (firm_id, number) where reassignment_requested_by_user_id is not null;
create unique index one_task_for_a_source on tasks (firm_id, source_key) where source_key is not null;
-- The firm stands in it too, so that a search does not grow slower with the number of firms.
create extension if not exists btree_gin;
create index tasks_by_text on tasks using gin (firm_id, search_text gin_trgm_ops) with (fastupdate = off);

create table task_comments (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  task_id uuid not null,
  user_id uuid,
  content text not null,
  created_at timestamptz not null default now(),
  foreign key (firm_id, task_id) references tasks (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members on delete set null (user_id)
);
create index on task_comments (task_id, created_at);
select keep_within_firm('task_comments');

-- A file of the firm that was put with a task.
create table task_attachments (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  task_id uuid not null,
  asset_key text not null,
  file_name text not null,
  file_size bigint not null,
  uploaded_by_user_id uuid,
  created_at timestamptz not null default now(),
  foreign key (firm_id, task_id) references tasks (firm_id, id) on delete cascade,
  foreign key (firm_id, uploaded_by_user_id) references members on delete set null (uploaded_by_user_id)
);
create index on task_attachments (task_id, created_at);
select keep_within_firm('task_attachments');

create table task_history (
  id bigint generated always as identity primary key,
  firm_id uuid not null,
  task_id uuid not null,
  -- Null for what the system did by itself.
  user_id uuid,
  action text not null,
  previous_state jsonb,
  new_state jsonb,
  created_at timestamptz not null default now(),
  foreign key (firm_id, task_id) references tasks (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members on delete set null (user_id)
);
create index on task_history (task_id, id);
select keep_within_firm('task_history');
