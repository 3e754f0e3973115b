import type { SavedChat } from '@morvela/contract/assistant';
import { cn, Spinner } from '@morvela/ui';
import { Ellipsis, PenLine, Trash2 } from 'lucide-react';
import { useRef, useState } from 'react';
import { ButtonMenu } from '../../widgets/ButtonMenu.tsx';
import { PanelButton } from '../PanelButton.tsx';
import { chatTitleOrDefault, shortAge } from './chatGroups.ts';
import { ChatTitleField } from './ChatTitleField.tsx';

type Props = {
  chat: SavedChat;
  isCurrent: boolean;
  /** What the chat is busy with. */
  activity?: 'Opening' | 'Answering';
  /** Whether the backend has the chat already. */
  isListed: boolean;
  onSelect: () => void;
  onRename: (title: string) => void;
  onDelete: () => void;
};

export const ChatRow = ({ chat, isCurrent, activity, isListed, onSelect, onRename, onDelete }: Props) => {
  const [isRenaming, setIsRenaming] = useState(false);
  const options = useRef<HTMLButtonElement>(null);
  const { title, updated_at } = chat;
  if (isRenaming)
    return (
      <li className="flex px-1 py-0.5">
        <ChatTitleField
          title={title ?? ''}
          onSave={onRename}
          onClose={() => setIsRenaming(false)}
          opener={options}
        />
      </li>
    );
  return (
    <li
      className={cn(
        'group flex items-center rounded-lg pr-1 hover:bg-neutral-50',
        isCurrent && 'bg-primary-50 hover:bg-primary-50',
      )}
    >
      <button
        type="button"
        aria-current={isCurrent}
        title={chatTitleOrDefault(title)}
        onClick={onSelect}
        className="flex min-w-0 flex-1 cursor-pointer items-center gap-2 rounded-lg px-2.5 py-2 text-left focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600"
      >
        <span
          className={cn(
            'min-w-0 flex-1 truncate text-[13px] text-neutral-900',
            !title?.trim() && 'text-neutral-500 italic',
            isCurrent && 'font-medium text-primary-700',
          )}
        >
          {chatTitleOrDefault(title)}
        </span>
        {activity ? (
          <>
            <Spinner size="small" />
            <span className="sr-only">{activity}</span>
          </>
        ) : (
          <span className="shrink-0 text-xs text-neutral-500">{shortAge(updated_at)}</span>
        )}
      </button>
      {isListed ? (
        <ButtonMenu
          button={options}
          menu={{
            items: [
              {
                key: 'rename',
                label: 'Rename',
                icon: <PenLine size={14} />,
                onClick: () => setIsRenaming(true),
              },
              { key: 'delete', label: 'Delete', icon: <Trash2 size={14} />, danger: true, onClick: onDelete },
            ],
          }}
        >
          <PanelButton
            ref={options}
            label="Chat options"
            className="opacity-0 group-focus-within:opacity-100 group-hover:opacity-100 aria-expanded:opacity-100"
          >
            <Ellipsis size={16} aria-hidden />
          </PanelButton>
        </ButtonMenu>
      ) : (
        <span className="size-7" />
      )}
    </li>
  );
};
