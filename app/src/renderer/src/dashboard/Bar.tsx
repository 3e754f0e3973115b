import { cn } from '@morvela/ui';

type Props = { percent: number; className?: string; fillClassName: string };

/** Draws a share that also stands beside it as a figure. */
export const Bar = ({ percent, className, fillClassName }: Props) => (
  <div aria-hidden className={cn('h-1.5 overflow-hidden rounded-full bg-[#e8ebf0]', className)}>
    <div
      className={cn('h-full rounded-full transition-[width]', fillClassName)}
      style={{ width: `${percent}%` }}
    />
  </div>
);
