-- Whether a firm's people may call each other, and whether their calls are recorded.
create table huddle_settings (
  firm_id uuid primary key references firms on delete cascade,
  huddles_enabled boolean not null default true,
  huddle_recording_mode text not null default 'OFF'
    check (huddle_recording_mode in ('OFF', 'OPTIONAL', 'ALWAYS'))
);
select keep_within_firm('huddle_settings');
