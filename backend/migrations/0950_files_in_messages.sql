alter table chat_messages
  -- Files that came with the text: [{ id, fileName }]
  add column attachments jsonb not null default '[]',
  -- Chosen by the sender's window, which sends again when it heard no answer.
  add column request_id uuid;
create unique index one_message_for_a_request on chat_messages (firm_id, sender_user_id, request_id)
  where request_id is not null;
