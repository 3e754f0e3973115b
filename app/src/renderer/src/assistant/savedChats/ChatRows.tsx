import type { SavedChat } from '@morvela/contract/assistant';
import { useState } from 'react';
import type { AskedChat } from '../assistantMessage.ts';
import { useRenameAssistantChatMutation } from './assistantChatsApi.ts';
import { groupChats } from './chatGroups.ts';
import { ChatRow } from './ChatRow.tsx';

export type ChatRowsProps = {
  currentChatId: string;
  /** Chats that were asked something here, which the backend may not list yet. */
  sessionChats: AskedChat[];
  onOpen: (chatId: string) => Promise<unknown>;
  /** Goes back to the conversation, if the list took its place. */
  onBack?: () => void;
  onRenamed: (chatId: string, title: string) => void;
};

type Props = ChatRowsProps & {
  chats: SavedChat[];
  /** The chats that the backend has already. */
  listed: SavedChat[];
  onDelete: (chat: SavedChat) => void;
};

export const ChatRows = ({
  chats,
  listed,
  currentChatId,
  sessionChats,
  onOpen,
  onBack,
  onRenamed,
  onDelete,
}: Props) => {
  const [openingId, setOpeningId] = useState<string>();
  const [renameChat] = useRenameAssistantChatMutation();
  const listedIds = new Set(listed.map(chat => chat.chat_id));
  const answeringIds = new Set(sessionChats.filter(chat => chat.answering).map(chat => chat.chat_id));

  const open = async (chatId: string) => {
    setOpeningId(chatId);
    await onOpen(chatId).catch(() => {});
    // Another one may have been chosen meanwhile.
    setOpeningId(opening => (opening === chatId ? undefined : opening));
  };
  const rename = async (chatId: string, title: string) => {
    const { error } = await renameChat({ chatId, title });
    if (!error) onRenamed(chatId, title);
  };
  const activityOf = (chatId: string) => {
    if (chatId === openingId) return 'Opening';
    return answeringIds.has(chatId) ? 'Answering' : undefined;
  };

  return groupChats(chats).map(group => (
    <section key={group.label} className="mb-2">
      <h3 className="px-2.5 py-1 text-xs font-semibold text-neutral-500">{group.label}</h3>
      <ul>
        {group.chats.map(chat => {
          const { chat_id: chatId } = chat;
          const isCurrent = chatId === currentChatId;
          return (
            <ChatRow
              key={chatId}
              chat={chat}
              isCurrent={isCurrent}
              activity={activityOf(chatId)}
              isListed={listedIds.has(chatId)}
              onSelect={() => (isCurrent ? onBack?.() : void open(chatId))}
              onRename={title => void rename(chatId, title)}
              onDelete={() => onDelete(chat)}
            />
          );
        })}
      </ul>
    </section>
  ));
};
