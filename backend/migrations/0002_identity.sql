create table passwords (
  user_id uuid primary key references users on delete cascade,
  hash text not null,
  changed_at timestamptz not null default now()
);
select keep_from_members('passwords');

-- One row for each sign-in that can still be prolonged. Only a hash of its refresh token is kept.
create table sign_ins (
  token_hash bytea primary key,
  user_id uuid not null references users on delete cascade,
  provider text not null,
  signed_in_at timestamptz not null default now(),
  last_used_at timestamptz not null default now()
);
create index on sign_ins (user_id);
select keep_from_members('sign_ins');

create table password_resets (
  token_hash bytea primary key,
  user_id uuid not null references users on delete cascade,
  expires_at timestamptz not null,
  used_at timestamptz
);
create index on password_resets (user_id);
select keep_from_members('password_resets');
