import Search from 'lucide-react/icons/search';
import X from 'lucide-react/icons/x';
import { useRef } from 'react';
import { cn } from '../theme/cn.ts';

export type SearchBarProps = {
  /** The field's own, for a label. */
  id?: string;
  value: string;
  onChange: (text: string) => void;
  placeholder?: string;
  onFocus?: () => void;
  onBlur?: () => void;
  width?: number | string;
  className?: string;
};

export function SearchBar({
  id,
  value,
  onChange,
  placeholder = 'Search…',
  onFocus,
  onBlur,
  width,
  className,
}: SearchBarProps) {
  const input = useRef<HTMLInputElement>(null);
  const clear = () => {
    onChange('');
    input.current?.focus();
  };
  return (
    <div
      className={cn(
        'flex h-9 items-center gap-2 rounded-lg border bg-surface-card px-3 transition',
        'focus-within:border-primary-600 focus-within:ring-3 focus-within:ring-primary-600/10',
        className,
      )}
      style={{ width }}
    >
      <Search size={14} className="shrink-0 text-neutral-400" aria-hidden />
      <input
        ref={input}
        id={id}
        type="text"
        role="searchbox"
        value={value}
        placeholder={placeholder}
        onChange={event => onChange(event.target.value)}
        onFocus={onFocus}
        onBlur={onBlur}
        className="min-w-0 flex-1 border-0 bg-transparent text-sm text-neutral-900 outline-none placeholder:text-neutral-400"
      />
      {value !== '' && (
        <button
          type="button"
          aria-label="Clear search"
          onClick={clear}
          className="shrink-0 cursor-pointer rounded text-neutral-400 hover:text-neutral-600 focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          <X size={14} aria-hidden />
        </button>
      )}
    </div>
  );
}
