import { cn } from '@morvela/ui';
import type { ReactNode } from 'react';

const CHIP_TONE = {
  primary: 'bg-primary-50 text-primary-600',
  warning: 'bg-warning-400/10 text-warning-600',
  danger: 'bg-danger-400/10 text-danger-400',
  success: 'bg-success-400/10 text-success-600',
  neutral: 'bg-neutral-50 text-neutral-500',
} as const;

const BADGE_TONE = {
  danger: 'bg-danger-400/10 text-danger-600',
  primary: 'bg-primary-50 text-primary-700',
} as const;

/** For the buttons at a card's head. */
export const CARD_HEADER_BUTTON_CLASS = 'h-7 px-2 text-xs font-medium shadow-none';

type Props = {
  icon: ReactNode;
  title: string;
  tone?: keyof typeof CHIP_TONE;
  badge?: ReactNode;
  actions?: ReactNode;
};

export const CardHeader = ({ icon, title, tone = 'primary', badge, actions }: Props) => (
  <div className="flex min-h-12 shrink-0 items-center justify-between gap-2 border-b px-[18px] py-2">
    <div className="flex min-w-0 items-center gap-2">
      <span
        aria-hidden
        className={cn(
          'flex size-[26px] shrink-0 items-center justify-center rounded-lg [&>svg]:size-3.5',
          CHIP_TONE[tone],
        )}
      >
        {icon}
      </span>
      <h2 className="m-0 truncate text-base font-semibold text-neutral-900">{title}</h2>
      {badge}
    </div>
    {actions && <div className="flex flex-wrap items-center justify-end gap-2">{actions}</div>}
  </div>
);

type BadgeProps = { tone: keyof typeof BADGE_TONE; dot?: boolean; children: ReactNode };

export const CardHeaderBadge = ({ tone, dot = false, children }: BadgeProps) => (
  <span
    className={cn(
      'inline-flex h-5 shrink-0 items-center gap-1 rounded-full px-1.5 text-xs font-bold whitespace-nowrap',
      BADGE_TONE[tone],
    )}
  >
    {dot && <span className="size-1.5 rounded-full bg-current" />}
    {children}
  </span>
);
