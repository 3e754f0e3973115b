import { EllipsisVertical, History, Maximize2, Minimize2, SquarePen, X, Zap } from 'lucide-react';
import { type ComponentProps, useRef, useState } from 'react';
import { ButtonMenu } from '../../widgets/ButtonMenu.tsx';
import { PanelButton } from '../PanelButton.tsx';
import { ChatTitleField } from '../savedChats/ChatTitleField.tsx';

export type MenuItems = NonNullable<NonNullable<ComponentProps<typeof ButtonMenu>['menu']>['items']>;

type Props = {
  chatId: string;
  /** Only saved chats have one. */
  title: string | null;
  hasSavedChats: boolean;
  isHistoryShown: boolean;
  isFullScreen: boolean;
  onRename: (title: string) => void;
  onNewChat: () => void;
  onToggleHistory: () => void;
  onToggleFullScreen: () => void;
  onClose: () => void;
  /** What can be chosen about speaking. */
  voiceOptions: MenuItems;
};

export const PanelHeader = ({ chatId, title, hasSavedChats, isHistoryShown, isFullScreen, ...on }: Props) => {
  /** Editing ends when another chat is shown. */
  const [editedChat, setEditedChat] = useState<string>();
  const options = useRef<HTMLButtonElement>(null);
  const hasTitle = hasSavedChats && title !== null;
  const renaming: MenuItems = hasTitle
    ? [{ key: 'rename', label: 'Rename chat', onClick: () => setEditedChat(chatId) }, { type: 'divider' }]
    : [];
  return (
    <header className="flex h-13 shrink-0 items-center gap-2 border-b px-4">
      <span className="grid size-8 shrink-0 place-items-center rounded-lg bg-primary-600 text-white">
        <Zap size={16} className="fill-current" aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        <div className="text-base leading-4 font-semibold text-neutral-900">KIRU</div>
        {hasTitle && editedChat !== chatId && (
          <div title={title} className="truncate text-sm text-neutral-500">
            {title}
          </div>
        )}
        {hasTitle && editedChat === chatId && (
          <ChatTitleField
            title={title}
            onSave={on.onRename}
            onClose={() => setEditedChat(undefined)}
            opener={options}
            className="w-full py-0! leading-4"
          />
        )}
      </div>
      <PanelButton label="New chat" onClick={on.onNewChat}>
        <SquarePen size={16} aria-hidden />
      </PanelButton>
      <PanelButton
        label="Chat history"
        title={hasSavedChats ? 'Chat history' : 'Chat history unavailable'}
        aria-pressed={isHistoryShown}
        disabled={!hasSavedChats}
        onClick={on.onToggleHistory}
      >
        <History size={16} aria-hidden />
      </PanelButton>
      <PanelButton label={isFullScreen ? 'Exit full screen' : 'Expand chat'} onClick={on.onToggleFullScreen}>
        {isFullScreen ? <Minimize2 size={16} aria-hidden /> : <Maximize2 size={16} aria-hidden />}
      </PanelButton>
      <ButtonMenu button={options} menu={{ items: [...renaming, ...on.voiceOptions] }}>
        <PanelButton ref={options} label="Chat options">
          <EllipsisVertical size={16} aria-hidden />
        </PanelButton>
      </ButtonMenu>
      <PanelButton label="Close KIRU" onClick={on.onClose}>
        <X size={16} aria-hidden />
      </PanelButton>
    </header>
  );
};
