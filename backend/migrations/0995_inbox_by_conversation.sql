-- A page of a conversation is read in its order, and its messages are counted, without a look at the messages themselves.
create index inbox_by_conversation on inbox_messages (firm_id, thread_id, sent_at, id) include (channel, account_id);
