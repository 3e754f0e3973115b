import { Alert } from '@morvela/ui';

type Props = { text: string; onClose: () => void; className?: string };

const showWhole = (note: HTMLElement | null) => note?.scrollIntoView({ block: 'nearest' });

/** Says beside a control why its step failed, and comes into sight by itself. */
export const FailureNote = ({ text, onClose, className }: Props) =>
  text && (
    <div key={text} ref={showWhole} className={className}>
      <Alert type="error" message={text} closable onClose={onClose} />
    </div>
  );
