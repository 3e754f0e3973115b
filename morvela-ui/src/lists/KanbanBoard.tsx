import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { dotClass } from '../theme/tones.ts';
import { LongList } from './LongList.tsx';

export type KanbanColumn = {
  key: string;
  title: ReactNode;
  accent?: keyof typeof dotClass;
  /** Shown whenever given, also when 0. */
  count?: number;
  /** Kanban cards and anything else that belongs below them. */
  cards: ReactNode[];
};

// Pixels, with the gap below the card.
const USUAL_CARD_HEIGHT = 138;

export type KanbanBoardProps = { columns: KanbanColumn[]; className?: string };

export function KanbanBoard({ columns, className }: KanbanBoardProps) {
  return (
    <div className={cn('flex h-full items-start gap-3 overflow-x-auto', className)}>
      {columns.map(({ key, title, accent = 'neutral', count, cards }) => (
        <section
          key={key}
          className="flex max-h-full w-[252px] shrink-0 flex-col rounded-lg bg-neutral-100/40"
        >
          <header className="flex shrink-0 items-center gap-2 px-3 py-2.5">
            <span className={cn('size-[9px] shrink-0 rounded-full', dotClass[accent])} />
            <span className="min-w-0 truncate text-[13px] font-semibold text-neutral-900">{title}</span>
            {count !== undefined && (
              <span className="ml-auto shrink-0 rounded-full bg-neutral-100 px-2 text-xs font-semibold text-neutral-600">
                {count}
              </span>
            )}
          </header>
          <div className="flex min-h-0 flex-col gap-2 overflow-y-auto px-2 pt-px pb-2">
            <LongList usualItemHeight={USUAL_CARD_HEIGHT} className="flex shrink-0 flex-col gap-2">
              {cards}
            </LongList>
          </div>
        </section>
      ))}
    </div>
  );
}
