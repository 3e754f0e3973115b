import { useState } from 'react';

type Props = { message?: string; id?: string; className?: string };

/** The line under a control that tells what is wrong with it. */
export const FieldError = ({ message, id, className = '' }: Props) => {
  // The words stay while the line closes.
  const [lastMessage, setLastMessage] = useState(message);
  if (message && message !== lastMessage) setLastMessage(message);

  return (
    <span
      aria-live="polite"
      className={`grid transition-[grid-template-rows,opacity] duration-200 ease-out motion-reduce:transition-none ${
        message ? 'grid-rows-[1fr] opacity-100' : 'grid-rows-[0fr] opacity-0'
      } ${className}`}
    >
      <span id={id} aria-hidden={!message} className="min-h-0 overflow-hidden text-xs text-danger-500">
        <span className="block pt-1">{message || lastMessage}</span>
      </span>
    </span>
  );
};
