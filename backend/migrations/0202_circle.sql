-- Firms help each other out in the circle. What members of two firms write to each other, both firms can read.
create table circle_firms (
  firm_id uuid primary key references firms on delete cascade,
  enrolled_at timestamptz not null default now()
);
select keep_within_firm('circle_firms');

create table circle_members (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  -- Given and taken by the firm.
  has_access boolean not null default true,
  -- Decided by whoever runs the circle.
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'RESTRICTED', 'REMOVED')),
  status_reason text,
  headline text,
  about text,
  skills text[] not null default '{}',
  years_experience integer,
  availability text not null default 'AVAILABLE' check (availability in ('AVAILABLE', 'LIMITED', 'UNAVAILABLE')),
  location text,
  is_published boolean not null default false,
  verification_status text not null default 'NONE'
    check (verification_status in ('NONE', 'PENDING', 'VERIFIED', 'REJECTED')),
  registration_no text,
  verification_requested_at timestamptz(3),
  verification_decided_at timestamptz(3),
  verification_reason text,
  unique (firm_id, user_id),
  unique (firm_id, id),
  foreign key (firm_id, user_id) references members on delete cascade
);
select keep_within_firm('circle_members');

create table circle_access_requests (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  created_at timestamptz(3) not null default now(),
  unique (firm_id, user_id),
  foreign key (firm_id, user_id) references members on delete cascade
);
select keep_within_firm('circle_access_requests');

create table circle_threads (
  id uuid primary key default gen_random_uuid(),
  starter_firm_id uuid not null,
  starter_member_id uuid not null,
  other_firm_id uuid not null,
  other_member_id uuid not null,
  foreign key (starter_firm_id, starter_member_id) references circle_members (firm_id, id) on delete cascade,
  foreign key (other_firm_id, other_member_id) references circle_members (firm_id, id) on delete cascade
);
create index on circle_threads (starter_member_id);
create index on circle_threads (other_member_id);
alter table circle_threads enable row level security;
alter table circle_threads force row level security;
create policy both_firms on circle_threads to morvela_member
  using ((select current_firm_id()) in (starter_firm_id, other_firm_id));
create policy every_firm on circle_threads to morvela_system using (true) with check (true);
grant select, insert, update, delete on circle_threads to morvela_member, morvela_system;

create table circle_messages (
  id uuid primary key default gen_random_uuid(),
  thread_id uuid not null references circle_threads on delete cascade,
  -- Null for what the system says by itself.
  sender_member_id uuid references circle_members on delete cascade,
  body text not null,
  created_at timestamptz(3) not null default now()
);
create index on circle_messages (thread_id, created_at desc, id desc);
alter table circle_messages enable row level security;
alter table circle_messages force row level security;
create policy both_firms on circle_messages to morvela_member
  using (exists (select from circle_threads t where t.id = thread_id));
create policy every_firm on circle_messages to morvela_system using (true) with check (true);
grant select, insert, update, delete on circle_messages to morvela_member, morvela_system;

-- How far a member has read a thread.
create table circle_reads (
  firm_id uuid not null,
  member_id uuid not null,
  thread_id uuid not null references circle_threads on delete cascade,
  read_until timestamptz(3) not null,
  primary key (thread_id, member_id),
  foreign key (firm_id, member_id) references circle_members (firm_id, id) on delete cascade
);
select keep_within_firm('circle_reads');
