import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type InfoGridProps = { children: ReactNode; className?: string };

/** A bordered grid of bare info rows. */
export function InfoGrid({ children, className }: InfoGridProps) {
  return (
    <div className={cn('overflow-hidden rounded-lg border border-border-default bg-surface-card', className)}>
      {/* One pixel too large, so that the outer cells' own borders are cut off beside the box's border. */}
      <div className="-mr-px -mb-px grid grid-flow-row-dense grid-cols-1 sm:grid-cols-2 lg:grid-cols-3">
        {children}
      </div>
    </div>
  );
}
