-- Why a language model saw no task in a message: { decision, reason, confidence }; `{}` where it saw one.
alter table inbox_messages add column triage jsonb;
