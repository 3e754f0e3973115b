-- What every process of one service has in common, in its single row.
create table installation (
  is_only_row boolean primary key default true check (is_only_row),
  -- Tells whether a process has the secret that this database was used with before, and does not tell the secret.
  secret_mark bytea not null
);
select keep_from_members('installation');
