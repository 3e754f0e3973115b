-- A firm without a row has the defaults: HR is off until somebody has prepared it.
create table hrms_settings (
  firm_id uuid primary key references firms on delete cascade,
  hrms_enabled boolean not null default false,
  employee_prefix text not null default 'EMP',
  attendance_self_service_enabled boolean not null default true,
  attendance_geolocation_enabled boolean not null default false,
  attendance_correction_window_days integer not null default 7,
  activity_tracking_enabled boolean not null default false,
  activity_idle_threshold_seconds integer not null default 300,
  leave_year_start_month integer not null default 4,
  allow_self_leave_approval boolean not null default false,
  -- The last number given out in an employee's id.
  employee_last_number integer not null default 0
);
select keep_within_firm('hrms_settings');
