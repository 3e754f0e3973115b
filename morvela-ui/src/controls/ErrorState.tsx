import RotateCw from 'lucide-react/icons/rotate-cw';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { Button } from './Button.tsx';

export type ErrorStateProps = {
  title: ReactNode;
  description?: ReactNode;
  /** Without it the panel has no button. */
  onRetry?: () => void;
  retryLabel?: ReactNode;
  className?: string;
};

/** The panel that takes the place of what could not be loaded. */
export function ErrorState({
  title,
  description,
  onRetry,
  retryLabel = 'Try again',
  className,
}: ErrorStateProps) {
  return (
    <div
      role="alert"
      className={cn('mx-auto flex max-w-sm flex-col items-center gap-3 py-10 text-center', className)}
    >
      <span
        aria-hidden
        className="flex size-12 items-center justify-center rounded-xl bg-danger-400/10 text-danger-400"
      >
        <TriangleAlert size={22} />
      </span>
      <div className="text-sm font-semibold text-neutral-900">{title}</div>
      {description && <div className="text-[13px] leading-5 text-neutral-500">{description}</div>}
      {onRetry && (
        <Button variant="secondary" icon={<RotateCw size={14} aria-hidden />} onClick={onRetry}>
          {retryLabel}
        </Button>
      )}
    </div>
  );
}
