-- Null for what stays; exports and the like go after a while.
alter table assets add column expires_at timestamptz;
create index on assets (expires_at) where expires_at is not null;
