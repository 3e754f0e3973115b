-- Until which day absences have been written down. Days on which HR was off are never looked at.
alter table hrms_settings add absences_marked_through date;

alter table leave_types
  add annual_allocation numeric(5, 1) not null default 12,
  add min_notice_days integer not null default 0,
  add max_consecutive_days integer,
  -- Longer requests need HR after the first approval.
  add hr_approval_after_days integer,
  add is_paid boolean not null default true,
  add carry_forward_enabled boolean not null default false,
  add carry_forward_max_days numeric(5, 1),
  add requires_document boolean not null default false,
  add document_required_after_days integer,
  add allow_negative_balance boolean not null default false,
  -- Whether such days within a request count as leave.
  add include_weekends boolean not null default false,
  add include_holidays boolean not null default false,
  add is_active boolean not null default true,
  add created_at timestamptz not null default now();

alter table employees
  add employee_code text,
  add designation text,
  add employment_type text not null default 'FULL_TIME',
  add work_type text not null default 'OFFICE',
  add work_location text,
  add employment_status text not null default 'ACTIVE',
  -- The last working day.
  add exited_on date,
  add unique (firm_id, employee_code);

alter table leave_requests
  add day_part text not null default 'FULL_DAY' check (day_part in ('FULL_DAY', 'FIRST_HALF', 'SECOND_HALF')),
  add contact text,
  add document_asset_id uuid,
  add decided_by_user_id uuid,
  add approval_note text,
  add rejection_reason text,
  add cancellation_reason text,
  add unique (firm_id, id),
  add foreign key (firm_id, document_asset_id) references assets (firm_id, id) on delete set null (document_asset_id),
  add foreign key (firm_id, decided_by_user_id) references members on delete set null (decided_by_user_id);
create index on leave_requests (firm_id, created_at);

-- The days that a request takes, as they counted when it was made. A year's balance is the sum of its days.
create table leave_days (
  firm_id uuid not null,
  leave_request_id uuid not null,
  user_id uuid not null,
  day date not null,
  share numeric(2, 1) not null check (share in (0.5, 1)),
  primary key (leave_request_id, day),
  foreign key (firm_id, leave_request_id) references leave_requests (firm_id, id) on delete cascade
);
create index on leave_days (firm_id, day);
create index on leave_days (firm_id, user_id, day);
select keep_within_firm('leave_days');

insert into leave_days (firm_id, leave_request_id, user_id, day, share)
select r.firm_id, r.id, r.user_id, day::date, 1
from leave_requests r
left join work_schedules s on s.firm_id = r.firm_id and s.is_default
cross join generate_series(r.first_day, r.last_day, '1 day') day
where extract(dow from day)::int = any (coalesce(s.working_days, '{1,2,3,4,5}'))
  and not exists (select from holidays h where h.firm_id = r.firm_id and h.day = day::date and not h.is_optional);

alter table attendance_days
  -- Where somebody said they work. A short day at home is half a day, and still one at home.
  add declared text check (declared in ('WORK_FROM_HOME', 'FIELD_WORK')),
  add work_location text,
  -- Whether somebody changed the day after the fact.
  add is_corrected boolean not null default false,
  -- Whether the status was chosen by somebody, so that the times don't decide it.
  add is_status_chosen boolean not null default false,
  -- The end of the last stretch that was measured: no moment counts twice.
  add measured_until timestamptz;
update attendance_days set declared = status where status in ('WORK_FROM_HOME', 'FIELD_WORK');

create table attendance_corrections (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  day date not null,
  -- How the day stood when the request was made.
  previous_status text,
  previous_check_in_at timestamptz,
  previous_check_out_at timestamptz,
  requested_status text,
  requested_check_in_at timestamptz,
  requested_check_out_at timestamptz,
  reason_category text,
  reason text not null,
  status text not null default 'PENDING' check (status in ('PENDING', 'APPROVED', 'REJECTED', 'CANCELLED')),
  reviewed_by_user_id uuid,
  review_note text,
  created_at timestamptz not null default now(),
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, reviewed_by_user_id) references members on delete set null (reviewed_by_user_id)
);
-- A newer request for the same day takes the place of the one that waits.
create unique index one_waiting_correction on attendance_corrections (firm_id, user_id, day) where status = 'PENDING';
create index on attendance_corrections (firm_id, created_at);
create index on attendance_corrections (firm_id, day);
select keep_within_firm('attendance_corrections');

-- What HR and approvers changed about somebody, and why. It is written and never changed.
create table hr_changes (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  kind text not null check (kind in ('ATTENDANCE', 'EMPLOYMENT_STATUS')),
  -- The day that was changed, if it was one.
  day date,
  before jsonb,
  after jsonb not null,
  reason text not null,
  changed_by_user_id uuid,
  changed_at timestamptz not null default now(),
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, changed_by_user_id) references members on delete set null (changed_by_user_id)
);
create index on hr_changes (firm_id, user_id, changed_at);
select keep_within_firm('hr_changes');

create table leave_policies (
  firm_id uuid primary key references firms on delete cascade,
  asset_id uuid not null,
  foreign key (firm_id, asset_id) references assets (firm_id, id) on delete cascade
);
select keep_within_firm('leave_policies');

create table visitors (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  name text not null,
  phone text not null,
  email text,
  company text,
  purpose text,
  notes text,
  -- At most one of the two: a member, or a name that was typed in.
  host_user_id uuid,
  host_name text,
  arrived_at timestamptz not null default now(),
  left_at timestamptz,
  registered_by_user_id uuid,
  foreign key (firm_id, host_user_id) references members on delete set null (host_user_id),
  foreign key (firm_id, registered_by_user_id) references members on delete set null (registered_by_user_id)
);
create index on visitors (firm_id, arrived_at);
create index on visitors (firm_id) where left_at is null;
select keep_within_firm('visitors');
