import { cn } from '../theme/cn.ts';

/** The look that menu triggers and toggle buttons of a toolbar share. */
export const triggerClass = (active: boolean) =>
  cn(
    'inline-flex h-9 shrink-0 cursor-pointer items-center gap-2 rounded-lg border px-3 text-[13px] font-medium whitespace-nowrap transition-colors',
    'focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-not-allowed disabled:opacity-50',
    active
      ? 'border-primary-600/30 bg-primary-50 text-primary-600'
      : 'border-border-default bg-white text-neutral-600 hover:border-primary-600/40 hover:text-neutral-900',
  );
