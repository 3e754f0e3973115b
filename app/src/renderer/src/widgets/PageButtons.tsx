import { ChevronLeft, ChevronRight, ChevronsLeft, ChevronsRight, Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';

const JUMP = 5;

/** The first and the last page, and those around the current one. Seven places at most, so that nothing moves. */
const shownPages = (current: number, last: number): (number | 'back' | 'ahead')[] => {
  if (last <= 7) return Array.from({ length: last }, (_, index) => index + 1);
  if (current <= 4) return [1, 2, 3, 4, 5, 'ahead', last];
  if (current >= last - 3) return [1, 'back', last - 4, last - 3, last - 2, last - 1, last];
  return [1, 'back', current - 1, current, current + 1, 'ahead', last];
};

type ButtonProps = {
  label: string;
  onClick: () => void;
  isCurrent?: boolean;
  isOff: boolean;
  children: ReactNode;
};

// Off but not `disabled`: that would take the focus from whoever pages with the keyboard.
const PageButton = ({ label, onClick, isCurrent = false, isOff, children }: ButtonProps) => (
  <li>
    <button
      type="button"
      aria-label={label}
      aria-current={isCurrent ? 'page' : undefined}
      aria-disabled={isOff}
      onClick={isOff || isCurrent ? undefined : onClick}
      className={`group flex h-6 min-w-6 cursor-pointer items-center justify-center rounded-lg border px-1 text-base transition-colors select-none focus-visible:outline-2 focus-visible:outline-primary-600 aria-disabled:cursor-not-allowed aria-disabled:text-neutral-900/25 ${
        isCurrent
          ? 'border-primary-600 font-semibold text-primary-600 aria-disabled:border-border-default'
          : 'border-transparent not-aria-disabled:hover:bg-neutral-900/6'
      }`}
    >
      {children}
    </button>
  </li>
);

type Props = {
  /** 0 while there are no pages. */
  current: number;
  pageCount: number;
  disabled: boolean;
  onOpen: (page: number) => void;
};

export const PageButtons = ({ current, pageCount, disabled, onOpen }: Props) => {
  const isOff = disabled || pageCount === 0;
  return (
    <ul className="flex gap-1">
      <PageButton label="Previous Page" isOff={isOff || current === 1} onClick={() => onOpen(current - 1)}>
        <ChevronLeft size={14} />
      </PageButton>
      {shownPages(current, Math.max(1, pageCount)).map(page => {
        if (typeof page === 'number')
          return (
            <PageButton
              key={page}
              label={`Page ${page}`}
              isCurrent={page === current}
              isOff={isOff}
              onClick={() => onOpen(page)}
            >
              {page}
            </PageButton>
          );
        const [label, target, Arrows] =
          page === 'back'
            ? [`Previous ${JUMP} Pages`, Math.max(1, current - JUMP), ChevronsLeft]
            : [`Next ${JUMP} Pages`, Math.min(pageCount, current + JUMP), ChevronsRight];
        return (
          <PageButton key={page} label={label} isOff={isOff} onClick={() => onOpen(target)}>
            <Ellipsis
              size={14}
              className="text-neutral-900/25 group-not-aria-disabled:group-hover:hidden group-focus-visible:hidden"
            />
            <Arrows
              size={14}
              className="hidden text-primary-600 group-not-aria-disabled:group-hover:block group-focus-visible:block"
            />
          </PageButton>
        );
      })}
      <PageButton
        label="Next Page"
        isOff={isOff || current === pageCount}
        onClick={() => onOpen(current + 1)}
      >
        <ChevronRight size={14} />
      </PageButton>
    </ul>
  );
};
