import { cn } from '@morvela/ui';
import { type ReactNode, useState } from 'react';

/** For the select that takes the place. */
export type OpenedSelect = { autoFocus: boolean; defaultOpen: boolean };

type Props = {
  label: string;
  /** What is chosen. */
  value: ReactNode;
  className?: string;
  /** The select, with what stands there until its code has come. */
  children: (props: OpenedSelect & { meanwhile: ReactNode }) => ReactNode;
};

/** Looks like a closed select. The real one takes its place when somebody clicks it or comes to it by keyboard. */
export const LateSelect = ({ label, value, className, children }: Props) => {
  const [wanted, setWanted] = useState<'click' | 'keyboard'>();
  const closed = (
    <button
      type="button"
      aria-haspopup="listbox"
      aria-expanded={false}
      onClick={() => setWanted('click')}
      onFocus={({ currentTarget }) => currentTarget.matches(':focus-visible') && setWanted('keyboard')}
      className={cn(
        'inline-flex items-center gap-1.5 border bg-surface-card text-left text-sm leading-5.5 font-normal',
        className,
      )}
    >
      <span className="sr-only">{label}</span>
      <span className="min-w-0 flex-1 truncate">{value}</span>
      <svg viewBox="64 64 896 896" width={12} height={12} className="shrink-0 fill-black/25" aria-hidden>
        <path d="M884 256h-75c-5.1 0-9.9 2.5-12.9 6.6L512 654.2 227.9 262.6c-3-4.1-7.8-6.6-12.9-6.6h-75c-6.5 0-10.3 7.4-6.5 12.7l352.6 486.1c12.8 17.6 39 17.6 51.7 0l352.6-486.1c3.9-5.3.1-12.7-6.4-12.7z" />
      </svg>
    </button>
  );
  return wanted ? children({ meanwhile: closed, autoFocus: true, defaultOpen: wanted === 'click' }) : closed;
};
