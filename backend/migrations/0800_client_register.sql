alter table clients
  add column external_code text,
  add column linked_mobile text,
  -- The firm's account on this client's invoices, in place of the default one.
  add column default_bank_account_id uuid,
  -- Which portal told a field, by the field's name on the wire.
  add column enrichment_sources jsonb not null default '{}',
  add column enrichment_error_code text,
  add column enrichment_error text,
  add column enriched_at timestamptz,
  -- Of the client's open tasks. Kept with the client, so that a firm's whole register can be sorted by them.
  add column active_task_count integer not null default 0,
  add column nearest_due_on date;

-- Two people may change tasks of one client at once: the second waits for the client, and counts what the first left.
create function count_tasks_of_clients(firm uuid, changed uuid[]) returns void language plpgsql as $$
begin
  if changed is null then return; end if;
  perform 1 from clients where firm_id = firm and id = any (changed) order by id for no key update;
  update clients set active_task_count = coalesce(open.count, 0), nearest_due_on = open.nearest
  from unnest(changed) as one (id)
  left join lateral (
    select count(*), min(due_on) as nearest from tasks
    where firm_id = firm and client_id = one.id and status in ('PENDING', 'IN_PROGRESS', 'REVIEW')
  ) as open on true
  where clients.firm_id = firm and clients.id = one.id
    and (active_task_count, nearest_due_on) is distinct from (coalesce(open.count, 0), open.nearest);
end $$;

create function count_tasks_of_changed_clients() returns trigger language plpgsql as $$
begin
  -- Only one of the two tables of rows exists when tasks are added or deleted.
  if tg_op = 'INSERT' then
    perform count_tasks_of_clients(firm_id, array_agg(distinct client_id))
    from new_rows where client_id is not null group by firm_id;
  elsif tg_op = 'DELETE' then
    perform count_tasks_of_clients(firm_id, array_agg(distinct client_id))
    from old_rows where client_id is not null group by firm_id;
  else
    perform count_tasks_of_clients(firm_id, array_agg(distinct client))
    from old_rows join new_rows using (firm_id, id)
    cross join unnest(array[old_rows.client_id, new_rows.client_id]) as client
    where client is not null
      and (old_rows.client_id, old_rows.status, old_rows.due_on)
        is distinct from (new_rows.client_id, new_rows.status, new_rows.due_on)
    group by firm_id;
  end if;
  return null;
end $$;

create trigger count_added_tasks after insert on tasks
  referencing new table as new_rows for each statement execute function count_tasks_of_changed_clients();
create trigger count_changed_tasks after update on tasks
  referencing old table as old_rows new table as new_rows for each statement
  execute function count_tasks_of_changed_clients();
create trigger count_deleted_tasks after delete on tasks
  referencing old table as old_rows for each statement execute function count_tasks_of_changed_clients();

drop index open_tasks_of_client;
create index open_tasks_of_client on tasks (firm_id, client_id, due_on) include (status)
  where status in ('PENDING', 'IN_PROGRESS', 'REVIEW');

select count_tasks_of_clients(firm_id, array_agg(id)) from clients group by firm_id;

-- One for each way of sorting, readable from either end. Clients without a deadline come last in both directions.
drop index clients_by_name;
create index clients_by_name on clients (firm_id, name, id) include (is_active, type);
create index clients_by_tasks on clients (firm_id, active_task_count, name, id);
create index clients_by_deadline on clients (firm_id, nearest_due_on, name, id);
create index clients_by_latest_deadline on clients (firm_id, nearest_due_on desc nulls last, name desc, id desc);
create index clients_by_group on clients (firm_id, group_name, name, id);
create index clients_in_flight on clients (firm_id, enriched_at)
  where enrichment_status in ('QUEUED', 'PENDING', 'IN_PROGRESS');

-- Who looked at which of a client's passwords, and when. Nobody changes these.
create table client_credential_reveals (
  id bigint generated always as identity primary key,
  firm_id uuid not null,
  client_id uuid not null,
  portal_type text not null,
  username text not null,
  user_id uuid,
  revealed_at timestamptz not null default now(),
  foreign key (firm_id, client_id) references clients (firm_id, id) on delete cascade,
  foreign key (firm_id, user_id) references members (firm_id, user_id) on delete set null (user_id)
);
select keep_within_firm('client_credential_reveals');
revoke update, delete on client_credential_reveals from morvela_member;
