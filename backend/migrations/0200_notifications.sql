-- What one person of a firm is told.
create table notifications (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  user_id uuid not null,
  category text not null,
  type text not null,
  title text not null,
  body text,
  link_path text,
  -- Never the same for two of one person: the screens go by it to see which are new.
  created_at timestamptz(3) not null,
  read_at timestamptz(3),
  unique (firm_id, user_id, created_at),
  foreign key (firm_id, user_id) references members on delete cascade
);
create index unread_notifications on notifications (firm_id, user_id, category) where read_at is null;
select keep_within_firm('notifications');
