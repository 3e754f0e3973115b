-- A person rates the application once, in however many firms they work. So this belongs to no firm.
create table app_ratings (
  user_id uuid primary key references users on delete cascade,
  rating smallint not null check (rating between 1 and 5),
  comment text,
  created_at timestamptz not null default now()
);
select share_between_firms('app_ratings');

create table issue_reports (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  title text not null,
  description text not null,
  screenshot_asset_id uuid,
  created_at timestamptz not null default now(),
  -- Set by those who look after the application.
  resolved_at timestamptz,
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, screenshot_asset_id) references assets (firm_id, id) on delete set null (screenshot_asset_id)
);
create index on issue_reports (firm_id, user_id, created_at desc);
select keep_within_firm('issue_reports');
