import type { ReactNode } from 'react';
import { cn } from '../src/theme/cn.ts';

/** One component of the kit: its name over its samples, which stand side by side or, `stacked`, full width. */
export const Specimen = ({
  name,
  stacked = false,
  children,
}: {
  name: string;
  stacked?: boolean;
  children: ReactNode;
}) => (
  <article className="pt-5">
    <h3 className="pb-2 text-md font-semibold">{name}</h3>
    <div className={cn('flex gap-x-6 gap-y-4', stacked ? 'flex-col' : 'flex-wrap items-start')}>
      {children}
    </div>
  </article>
);

/** A component in one look, under the inputs that give it. */
export const Sample = ({
  name,
  dark = false,
  className,
  children,
}: {
  name?: string;
  /** For what belongs on dark surfaces. */
  dark?: boolean;
  className?: string;
  children: ReactNode;
}) => (
  <div className={cn('min-w-0 space-y-1.5', className)}>
    {name && <code className="block text-xs text-neutral-500">{name}</code>}
    <div className={cn(dark && 'rounded-lg bg-neutral-900 p-4')}>{children}</div>
  </div>
);
