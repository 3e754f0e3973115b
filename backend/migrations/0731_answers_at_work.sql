-- While an answer is being written, its process says so again and again. It is another one, perhaps, that is asked.
alter table assistant_chats add column answering_until timestamptz(3);
