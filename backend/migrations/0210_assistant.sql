-- Conversations with the assistant are private: no colleague reads them, whatever their role.
create table assistant_chats (
  firm_id uuid not null,
  user_id uuid not null,
  -- Chosen by the screens, so it means nothing without its person.
  id uuid not null,
  title text,
  created_at timestamptz(3) not null default now(),
  updated_at timestamptz(3) not null default now(),
  primary key (firm_id, user_id, id),
  foreign key (firm_id, user_id) references members on delete cascade
);
create index on assistant_chats (firm_id, user_id, updated_at desc);
select keep_within_firm('assistant_chats');

create table assistant_messages (
  id bigint generated always as identity primary key,
  firm_id uuid not null,
  user_id uuid not null,
  chat_id uuid not null,
  role text not null check (role in ('user', 'assistant')),
  content text not null,
  -- What the files say that came with a question.
  files jsonb not null default '[]',
  created_at timestamptz(3) not null default now(),
  foreign key (firm_id, user_id, chat_id) references assistant_chats on delete cascade
);
create index on assistant_messages (firm_id, user_id, chat_id, id);
select keep_within_firm('assistant_messages');

-- What the assistant has learnt, each time for one person.
create table assistant_memories (
  id bigint generated always as identity primary key,
  firm_id uuid not null,
  user_id uuid not null,
  -- The client that it is about; null for what it says of the person.
  client_id uuid,
  content text not null,
  updated_at timestamptz(3) not null default now(),
  foreign key (firm_id, user_id) references members on delete cascade,
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade
);
create unique index one_memory_for_a_client on assistant_memories (firm_id, user_id, client_id)
  where client_id is not null;
create index on assistant_memories (firm_id, user_id, updated_at desc);
select keep_within_firm('assistant_memories');
