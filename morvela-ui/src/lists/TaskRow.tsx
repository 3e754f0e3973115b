import type { ReactNode } from 'react';
import { AvatarInitials } from '../indicators/AvatarInitials.tsx';
import { isGiven } from '../indicators/isGiven.ts';
import { StatusPill } from '../indicators/StatusPill.tsx';
import { cn } from '../theme/cn.ts';
import { barClass, priorityConfig, priorityIntent, type PriorityLevel } from '../theme/tones.ts';
import { pressable } from './pressable.ts';

export type TaskRowProps = {
  title: ReactNode;
  meta?: ReactNode;
  priority: PriorityLevel;
  /** Replaces the priority's own word in the pill. */
  badgeLabel?: string;
  assignee?: { initials: string; gradient?: string };
  onClick?: () => void;
  className?: string;
};

export function TaskRow({ title, meta, priority, badgeLabel, assignee, onClick, className }: TaskRowProps) {
  return (
    <div
      {...pressable(onClick)}
      className={cn(
        'flex items-center gap-3 border-b px-3 py-2.5 last:border-b-0',
        onClick &&
          'cursor-pointer hover:bg-neutral-50 focus-visible:bg-neutral-50 focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600',
        className,
      )}
    >
      <span className={cn('h-[34px] w-[3px] shrink-0 rounded-full', barClass[priority])} />
      <div className="min-w-0 flex-1">
        <div className="truncate text-[13px] font-semibold text-neutral-900">{title}</div>
        {isGiven(meta) && <div className="text-xs text-neutral-500">{meta}</div>}
      </div>
      <StatusPill size="sm" status={priorityIntent[priority]}>
        {badgeLabel ?? priorityConfig[priority].label}
      </StatusPill>
      {assignee && <AvatarInitials {...assignee} />}
    </div>
  );
}
