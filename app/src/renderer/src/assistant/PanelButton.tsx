import { cn } from '@morvela/ui';
import type { ComponentProps } from 'react';

type Props = ComponentProps<'button'> & {
  /** What it is called, and shows when it is pointed at unless a `title` says more. */
  label: string;
};

/** An icon of the panel that can be pressed. */
export const PanelButton = ({ label, className, ...rest }: Props) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    {...rest}
    className={cn(
      'grid size-7 shrink-0 cursor-pointer place-items-center rounded-md text-neutral-500 enabled:hover:bg-neutral-50 enabled:hover:text-primary-700',
      'focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-not-allowed disabled:text-neutral-200',
      'aria-pressed:bg-primary-50 aria-pressed:text-primary-700',
      className,
    )}
  />
);
