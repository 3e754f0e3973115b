-- Whether the assistant has read in this chat what strangers wrote. Of the chats that there are, nobody knows.
alter table assistant_chats add column has_quotes boolean not null default true;
alter table assistant_chats alter column has_quotes set default false;
