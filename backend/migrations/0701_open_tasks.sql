-- The dashboard counts what is open, again after every change. Most tasks of a firm are closed, so these stay small, and
-- hold all that is counted.
create index open_tasks on tasks (firm_id, priority, due_on, number) include (status, assigned_to_user_id)
  where status in ('PENDING', 'IN_PROGRESS', 'REVIEW');
create index open_tasks_by_due_day on tasks (firm_id, due_on, number)
  where status in ('PENDING', 'IN_PROGRESS', 'REVIEW');
create index open_tasks_of_client on tasks (firm_id, client_id) include (status)
  where status in ('PENDING', 'IN_PROGRESS', 'REVIEW');
