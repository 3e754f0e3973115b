create table departments (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  name text not null,
  code text,
  head_user_id uuid,
  -- A retired department stays on what was recorded for it.
  is_active boolean not null default true,
  unique (firm_id, name),
  unique (firm_id, id),
  foreign key (firm_id, head_user_id) references members on delete set null (head_user_id)
);
select keep_within_firm('departments');

-- A firm without one works by the defaults.
create table work_schedules (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  name text not null default 'General Shift',
  -- 0 is Sunday.
  working_days integer[] not null default '{1,2,3,4,5}',
  start_time text not null default '09:30',
  end_time text not null default '18:30',
  break_minutes integer not null default 60,
  break_auto_end_enabled boolean not null default true,
  break_warning_minutes integer not null default 5,
  expected_hours numeric(4, 2) not null default 8,
  overtime_after_minutes integer not null default 30,
  grace_minutes integer not null default 15,
  early_checkout_grace_minutes integer not null default 15,
  half_day_hours numeric(4, 2) not null default 4,
  auto_absent_enabled boolean not null default false,
  is_default boolean not null default false,
  unique (firm_id, id)
);
create unique index one_default_schedule on work_schedules (firm_id) where is_default;
select keep_within_firm('work_schedules');

create table holidays (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  day date not null,
  name text not null,
  -- For people to choose, while the firm works.
  is_optional boolean not null default false,
  unique (firm_id, day, name)
);
select keep_within_firm('holidays');

-- What HR knows of a member. Whoever has no row here works by the firm's default.
create table employees (
  firm_id uuid not null,
  user_id uuid not null,
  department_id uuid,
  work_schedule_id uuid,
  joined_on date,
  primary key (firm_id, user_id),
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, department_id) references departments (firm_id, id) on delete set null (department_id),
  foreign key (firm_id, work_schedule_id) references work_schedules (firm_id, id)
    on delete set null (work_schedule_id)
);
select keep_within_firm('employees');

create table leave_types (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  code text not null,
  name text not null,
  color_hex text,
  unique (firm_id, code),
  unique (firm_id, id)
);
select keep_within_firm('leave_types');

create table leave_requests (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  leave_type_id uuid not null,
  first_day date not null,
  last_day date not null check (last_day >= first_day),
  reason text not null,
  status text not null default 'PENDING' check (status in
    ('PENDING', 'PENDING_HR', 'APPROVED', 'REJECTED', 'CANCELLED', 'CANCELLATION_REQUESTED')),
  created_at timestamptz not null default now(),
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, leave_type_id) references leave_types (firm_id, id)
);
create index on leave_requests (firm_id, user_id, last_day);
create index on leave_requests (firm_id, last_day, first_day);
select keep_within_firm('leave_requests');

-- A day that somebody began. It keeps the grades that it got then, whatever becomes of the schedule.
create table attendance_days (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  day date not null,
  check_in_at timestamptz,
  check_out_at timestamptz,
  status text not null,
  late_by_minutes integer not null default 0,
  early_by_minutes integer not null default 0,
  -- Of the breaks that have ended.
  break_minutes integer not null default 0,
  -- Null until the check-out.
  worked_minutes integer,
  overtime_minutes integer not null default 0,
  is_overtime boolean not null default false,
  -- Measured at the desk; both null while nothing was.
  active_seconds integer,
  idle_seconds integer,
  unique (firm_id, day, user_id),
  unique (firm_id, id),
  foreign key (firm_id, user_id) references members on delete cascade
);
create index on attendance_days (firm_id, user_id, day);
select keep_within_firm('attendance_days');

create table attendance_breaks (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  attendance_day_id uuid not null,
  started_at timestamptz not null,
  ended_at timestamptz,
  end_reason text check (end_reason = 'AUTO_EXHAUSTED'),
  foreign key (firm_id, attendance_day_id) references attendance_days (firm_id, id) on delete cascade
);
create unique index one_running_break on attendance_breaks (firm_id, attendance_day_id) where ended_at is null;
create index on attendance_breaks (attendance_day_id, started_at);
select keep_within_firm('attendance_breaks');
