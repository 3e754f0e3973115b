-- Nothing reads or writes them.
alter table huddles drop column missing_ids;
alter table connected_accounts drop column job_group;
