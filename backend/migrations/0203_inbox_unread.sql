create index unread_inbox_messages on inbox_messages (firm_id, channel) where is_unread and direction = 'inbound';
