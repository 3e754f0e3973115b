-- A conversation of two: colleagues, or one of the firm's people and a client.
create table chat_threads (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  -- The latest message or call.
  updated_at timestamptz(3) not null default now(),
  unique (firm_id, id)
);
select keep_within_firm('chat_threads');

-- The thread as one of its people has it. A client has no account, and so no row.
create table chat_participants (
  firm_id uuid not null,
  thread_id uuid not null,
  user_id uuid not null,
  -- Who is at the other end: one of the two.
  other_user_id uuid,
  client_id uuid,
  unread_count integer not null default 0,
  primary key (thread_id, user_id),
  check (num_nonnulls(other_user_id, client_id) = 1),
  foreign key (firm_id, thread_id) references chat_threads (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members,
  foreign key (firm_id, other_user_id) references members,
  foreign key (firm_id, client_id) references clients (firm_id, id)
);
create unique index one_thread_for_two on chat_participants (firm_id, user_id, other_user_id, client_id)
  nulls not distinct;
select keep_within_firm('chat_participants');

create table chat_messages (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  thread_id uuid not null,
  -- Null for the client's own.
  sender_user_id uuid,
  body text not null,
  created_at timestamptz(3) not null default now(),
  foreign key (firm_id, thread_id) references chat_threads (firm_id, id) on delete cascade,
  foreign key (firm_id, sender_user_id) references members
);
create index on chat_messages (thread_id, created_at desc, id desc);
select keep_within_firm('chat_messages');

-- Voice calls of the two colleagues of a thread.
create table huddles (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null,
  thread_id uuid not null,
  started_by_user_id uuid not null,
  -- Who has joined so far, and who of them is still in the call.
  participant_ids uuid[] not null,
  present_ids uuid[] not null,
  started_at timestamptz(3) not null default now(),
  answered_at timestamptz(3),
  ended_at timestamptz(3),
  ended_by_user_id uuid,
  end_reason text,
  is_recorded boolean not null default false,
  recording_status text not null default 'NONE'
    check (recording_status in ('NONE', 'RECORDING', 'READY', 'FAILED')),
  is_recording_missed boolean not null default false,
  transcript_status text not null default 'NONE'
    check (transcript_status in ('NONE', 'PROCESSING', 'READY', 'FAILED')),
  transcript_error text,
  summary_status text not null default 'NONE'
    check (summary_status in ('NONE', 'PROCESSING', 'READY', 'FAILED')),
  summary_error text,
  check (present_ids <@ participant_ids),
  foreign key (firm_id, thread_id) references chat_threads (firm_id, id) on delete cascade,
  foreign key (firm_id, started_by_user_id) references members,
  foreign key (firm_id, ended_by_user_id) references members
);
create unique index one_running_huddle on huddles (thread_id) where ended_at is null;
create index running_huddles on huddles (firm_id) where ended_at is null;
create index ended_huddles on huddles (thread_id, started_at desc) where ended_at is not null;
select keep_within_firm('huddles');
