-- With a firm of fifty thousand clients, each list below reads an index and not the clients themselves.

-- Parts of words too short for the trigrams are looked for along the names.
drop index clients_by_name;
create index clients_by_name on clients (firm_id, name, id) include (is_active, type, search_text);

-- Filters go together with any order.
drop index clients_by_tasks;
create index clients_by_tasks on clients (firm_id, active_task_count, name, id)
  include (is_active, type, nearest_due_on);
drop index clients_by_deadline;
create index clients_by_deadline on clients (firm_id, nearest_due_on, name, id)
  include (is_active, type, active_task_count);

-- Whoever watches new clients being filled in asks every few seconds, also for those that were done a moment ago.
create index clients_by_enrichment on clients (firm_id, enriched_at);

-- What people see who do not see every client.
drop index clients_firm_id_assigned_to_user_id_idx;
create index clients_by_assignee on clients (firm_id, assigned_to_user_id, name, id);
create index clients_by_author on clients (firm_id, created_by_user_id);

-- A PAN is one client's.
create index clients_by_pan on clients (firm_id, pan);
