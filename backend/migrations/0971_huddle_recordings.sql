alter table huddles add unique (firm_id, id);
alter table huddles add column summary jsonb;

-- What one person said in a call, from one moment on. It goes when its file expires.
create table huddle_recordings (
  firm_id uuid not null,
  huddle_id uuid not null,
  user_id uuid not null,
  started_at timestamptz(3) not null,
  asset_id uuid not null,
  primary key (huddle_id, user_id, started_at),
  foreign key (firm_id, huddle_id) references huddles (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members,
  foreign key (firm_id, asset_id) references assets (firm_id, id) on delete cascade
);
create index on huddle_recordings (asset_id);
select keep_within_firm('huddle_recordings');

-- When people spoke, as their windows noticed it.
create table huddle_speech (
  firm_id uuid not null,
  huddle_id uuid not null,
  user_id uuid not null,
  start_at timestamptz(3) not null,
  end_at timestamptz(3) not null,
  primary key (huddle_id, user_id, start_at),
  foreign key (firm_id, huddle_id) references huddles (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members
);
select keep_within_firm('huddle_speech');

-- A call in writing, turn by turn. A turn in which no word was understood has no text.
create table huddle_segments (
  firm_id uuid not null,
  huddle_id uuid not null,
  idx integer not null,
  user_id uuid not null,
  start_ms integer not null,
  text text not null,
  primary key (huddle_id, idx),
  foreign key (firm_id, huddle_id) references huddles (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members
);
select keep_within_firm('huddle_segments');
