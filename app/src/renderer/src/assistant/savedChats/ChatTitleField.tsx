import { CHAT_TITLE_MAX_LENGTH } from '@morvela/contract/assistant';
import { type KeyboardEvent, type RefObject, useEffect, useState } from 'react';

type Props = {
  title: string;
  /** Gets a title that is new and not blank. */
  onSave: (title: string) => void;
  onClose: () => void;
  /** Has the focus again unless something else was chosen. */
  opener: RefObject<HTMLElement | null>;
  className?: string;
};

const takeFocus = (field: HTMLInputElement | null) => field?.select();

/** Renames a chat. Enter and leaving the field save, Escape doesn't. */
export const ChatTitleField = ({ title, onSave, onClose, opener, className = '' }: Props) => {
  const [typed, setTyped] = useState(title);
  useEffect(
    () => () => {
      if (document.activeElement === document.body) opener.current?.focus();
    },
    [opener],
  );
  const save = () => {
    onClose();
    const named = typed.trim();
    if (named && named !== title) onSave(named);
  };
  const handleKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (event.key === 'Escape') onClose();
    else if (event.key === 'Enter' && !event.nativeEvent.isComposing) {
      // It would also press the opener.
      event.preventDefault();
      event.currentTarget.blur();
    }
  };
  return (
    <input
      ref={takeFocus}
      type="text"
      aria-label="Chat title"
      maxLength={CHAT_TITLE_MAX_LENGTH}
      value={typed}
      onChange={event => setTyped(event.target.value)}
      onKeyDown={handleKey}
      onBlur={save}
      className={`min-w-0 flex-1 rounded-md border border-primary-600 bg-surface-card px-2 py-1 text-[13px] text-neutral-900 outline-none ${className}`}
    />
  );
};
