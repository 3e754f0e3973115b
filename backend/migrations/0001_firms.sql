-- Two roles share the tables. Requests of people run as morvela_member, which sees the rows of one firm;
-- what spans firms (signing in, identity, jobs) runs as morvela_system. Neither owns a table, so row-level
-- security holds for both.
do $$
declare
  role_name text;
begin
  foreach role_name in array array['morvela_member', 'morvela_system'] loop
    begin
      execute format('create role %I nologin', role_name);
    exception when duplicate_object or unique_violation then null;
    end;
    -- Whoever made a role may grant it, but may not act as it before.
    execute format('grant %I to current_user', role_name);
  end loop;
end $$;

grant usage on schema public to morvela_member, morvela_system;

-- The firm for which the present transaction runs; null outside of one.
create function current_firm_id() returns uuid language sql stable parallel safe as
  $$ select nullif(current_setting('morvela.firm_id', true), '')::uuid $$;

-- Every table with rows of firms goes through this once: a member finds and writes those of the own firm alone.
create function keep_within_firm(table_name regclass, firm_column text default 'firm_id') returns void
language plpgsql as $$
begin
  execute format('alter table %s enable row level security', table_name);
  execute format('alter table %s force row level security', table_name);
  execute format(
    'create policy own_firm on %s to morvela_member using (%I = (select current_firm_id()))', table_name, firm_column);
  execute format('create policy every_firm on %s to morvela_system using (true) with check (true)', table_name);
  execute format('grant select, insert, update, delete on %s to morvela_member, morvela_system', table_name);
end $$;

-- For rows that every firm may read while only the own firm writes them, such as the posts of a forum.
create function show_to_every_firm(table_name regclass) returns void
language plpgsql as $$
begin
  perform keep_within_firm(table_name);
  execute format('create policy shared_reading on %s for select to morvela_member using (true)', table_name);
end $$;

-- For what belongs to no firm, such as a catalogue.
create function share_between_firms(table_name regclass) returns void
language plpgsql as $$
begin
  execute format('grant select, insert, update, delete on %s to morvela_member, morvela_system', table_name);
end $$;

-- For what no request of a member may read, such as passwords.
create function keep_from_members(table_name regclass) returns void
language plpgsql as $$
begin
  execute format('grant select, insert, update, delete on %s to morvela_system', table_name);
end $$;

create extension if not exists pg_trgm;

-- Row-level security keeps a text search from its index unless the operator counts as leakproof. What these two
-- could leak is an error message that they never raise. Only a superuser may say so; without it, searches are slower.
do $$
begin
  alter function texticlike(text, text) leakproof;
  alter function textlike(text, text) leakproof;
exception when insufficient_privilege then
  raise warning 'Text searches will be slower: only a superuser of the database can mark their operators as leakproof';
end $$;

create table firms (
  id uuid primary key default gen_random_uuid(),
  name text not null,
  status text not null default 'OWNER_IDENTITY_PENDING'
    check (status in ('OWNER_IDENTITY_PENDING', 'FIRM_IDENTITY_PENDING', 'ADDRESS_PENDING', 'ACTIVE')),
  -- Set by the operators of the service, never by the firm itself.
  access text not null default 'ACTIVE' check (access in ('ACTIVE', 'SUSPENDED', 'REMOVED')),
  created_at timestamptz not null default now()
);
select keep_within_firm('firms', 'id');

-- One person, however many firms they work for. Members know each other through the table of members.
create table users (
  id uuid primary key default gen_random_uuid(),
  email text not null unique check (email = lower(email)),
  name text not null,
  is_super_admin boolean not null default false,
  is_password_change_required boolean not null default false,
  access text not null default 'ACTIVE' check (access in ('ACTIVE', 'SUSPENDED', 'DELETED')),
  -- Who signed in before this moment has to sign in again.
  sessions_valid_from timestamptz,
  created_at timestamptz not null default now(),
  unique (id, email)
);
select keep_from_members('users');

create table roles (
  id uuid primary key default gen_random_uuid(),
  firm_id uuid not null references firms on delete cascade,
  code text not null,
  name text not null,
  rank integer not null,
  -- The keys that the firm chose for this role; null while it keeps the defaults.
  own_permissions text[],
  unique (firm_id, code),
  unique (firm_id, name),
  unique (firm_id, id)
);
select keep_within_firm('roles');

create table members (
  firm_id uuid not null references firms on delete cascade,
  user_id uuid not null,
  email text not null,
  name text not null,
  phone text,
  role_id uuid not null,
  status text not null default 'ACTIVE' check (status in ('ACTIVE', 'SUSPENDED')),
  reports_to_user_id uuid,
  expertise text[] not null default '{}',
  granted_permissions text[] not null default '{}',
  revoked_permissions text[] not null default '{}',
  created_at timestamptz not null default now(),
  primary key (firm_id, user_id),
  foreign key (user_id, email) references users (id, email) on update cascade on delete cascade,
  foreign key (firm_id, role_id) references roles (firm_id, id),
  foreign key (firm_id, reports_to_user_id) references members (firm_id, user_id)
    on delete set null (reports_to_user_id)
);
create index on members (user_id);
select keep_within_firm('members');
