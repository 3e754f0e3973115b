import type { ReactNode } from 'react';
import { isGiven } from '../indicators/isGiven.ts';
import { StatusPill } from '../indicators/StatusPill.tsx';
import { cn } from '../theme/cn.ts';
import type { StatusTone } from '../theme/tones.ts';
import { pressable } from './pressable.ts';

export type KanbanCardTag = { label: string; intent: StatusTone };

export type KanbanCardProps = {
  tags?: KanbanCardTag[];
  title: ReactNode;
  subtitle?: ReactNode;
  footerLeft?: ReactNode;
  footerRight?: ReactNode;
  onClick?: () => void;
  className?: string;
};

export function KanbanCard({
  tags,
  title,
  subtitle,
  footerLeft,
  footerRight,
  onClick,
  className,
}: KanbanCardProps) {
  return (
    <div
      {...pressable(onClick)}
      className={cn(
        'rounded-lg border bg-surface-card p-3 shadow-sm',
        onClick &&
          'cursor-pointer hover:-translate-y-px hover:shadow-lg focus-visible:ring-2 focus-visible:ring-primary-600/50 focus-visible:outline-none',
        className,
      )}
    >
      {tags && tags.length > 0 && (
        <div className="mb-2 flex flex-wrap gap-1">
          {tags.map(({ label, intent }) => (
            <StatusPill key={label} size="sm" status={intent}>
              {label}
            </StatusPill>
          ))}
        </div>
      )}
      <div className="text-[13px] leading-snug font-semibold wrap-anywhere text-neutral-900">{title}</div>
      {isGiven(subtitle) && <div className="mt-1 text-xs wrap-anywhere text-neutral-500">{subtitle}</div>}
      {(isGiven(footerLeft) || isGiven(footerRight)) && (
        <div className="mt-2.5 flex items-center justify-between gap-2 text-xs text-neutral-500">
          <div className="min-w-0">{footerLeft}</div>
          <div className="shrink-0">{footerRight}</div>
        </div>
      )}
    </div>
  );
}
