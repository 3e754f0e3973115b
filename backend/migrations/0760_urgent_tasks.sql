-- The task list opens with what is most urgent. What is done comes after all that is not.
create index tasks_by_urgency on tasks (firm_id, (status >= 'COMPLETED'), due_on, priority, number) include (status);
