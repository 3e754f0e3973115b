-- How a person is told of things, on every device and in however many firms they work. So this belongs to no firm.
create table notification_preferences (
  user_id uuid primary key references users on delete cascade,
  -- Counts the changes, so that windows know which of two records is the later one.
  revision integer not null default 1,
  paused_until timestamptz(3),
  quiet_start_min smallint check (quiet_start_min between 0 and 1439),
  quiet_end_min smallint check (quiet_end_min between 0 and 1439),
  timezone text not null default 'Asia/Kolkata',
  desktop_muted text[] not null default '{}',
  push_muted text[] not null default '{}'
);
select share_between_firms('notification_preferences');
