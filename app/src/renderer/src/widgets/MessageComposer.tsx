import { Spinner } from '@morvela/ui';
import { Paperclip, SendHorizontal } from 'lucide-react';
import { type KeyboardEvent, useRef } from 'react';

type Props = {
  value: string;
  onChange: (text: string) => void;
  onSend: () => void;
  placeholder?: string;
  disabled?: boolean;
  /** Whether there is something to send: a text or an attachment. */
  hasContent: boolean;
  isSending?: boolean;
  /** Without it there is no attach button. */
  onAttach?: () => void;
  isAttaching?: boolean;
  attachLabel?: string;
  sendLabel?: string;
};

const BUTTON_CLASS =
  'grid size-8 shrink-0 cursor-pointer place-items-center rounded-full transition-colors focus-visible:outline-2 focus-visible:outline-offset-1 focus-visible:outline-primary-600 disabled:cursor-not-allowed';

/**
 * A text box that grows with its lines, with a button that sends. The caller holds the text and clears it. On a slow line
 * people type on while a message is on its way, so the caller clears no more than what was sent.
 */
export const MessageComposer = ({
  value,
  onChange,
  onSend,
  placeholder,
  disabled = false,
  hasContent,
  isSending = false,
  onAttach,
  isAttaching = false,
  attachLabel = 'Attach file',
  sendLabel = 'Send',
}: Props) => {
  const box = useRef<HTMLTextAreaElement>(null);
  const maySend = hasContent && !disabled && !isSending && !isAttaching;

  const sendOnEnter = (event: KeyboardEvent) => {
    // While an input method composes, Enter takes its proposal.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    if (maySend) onSend();
  };

  return (
    <div
      className={`flex items-end gap-1.5 rounded-xl border bg-surface-card p-1 transition-colors focus-within:border-primary-600 focus-within:shadow-primary ${disabled ? 'opacity-60' : ''}`}
    >
      {onAttach && (
        <button
          type="button"
          aria-label={attachLabel}
          title={attachLabel}
          disabled={disabled || isAttaching || isSending}
          onClick={onAttach}
          className={`${BUTTON_CLASS} text-neutral-500 enabled:hover:bg-neutral-50 enabled:hover:text-primary-700`}
        >
          {isAttaching ? <Spinner size="small" /> : <Paperclip size={16} aria-hidden />}
        </button>
      )}
      <textarea
        ref={box}
        rows={1}
        value={value}
        placeholder={placeholder}
        aria-label={placeholder}
        disabled={disabled}
        onChange={event => onChange(event.target.value)}
        onKeyDown={sendOnEnter}
        className="field-sizing-content max-h-[140px] min-h-8 flex-1 resize-none px-2 py-1.5 text-[13px] leading-5 text-neutral-900 outline-none placeholder:text-neutral-400"
      />
      <button
        type="button"
        aria-label={sendLabel}
        title={sendLabel}
        disabled={!maySend}
        onClick={() => {
          // The button is switched off now, and the next message can be typed at once.
          box.current?.focus();
          onSend();
        }}
        className={`${BUTTON_CLASS} bg-primary-600 text-white enabled:hover:bg-primary-700 disabled:bg-neutral-100 disabled:text-neutral-400`}
      >
        {isSending ? <Spinner size="small" /> : <SendHorizontal size={16} aria-hidden />}
      </button>
    </div>
  );
};
