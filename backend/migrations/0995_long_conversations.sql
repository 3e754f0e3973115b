-- A page of a conversation is read in its order, and its messages are counted, without a look at the messages themselves.
drop index inbox_by_thread;
create index inbox_by_thread on inbox_messages (firm_id, thread_id, sent_at, id) include (channel, account_id);
