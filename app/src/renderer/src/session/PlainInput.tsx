import type { ComponentProps } from 'react';

/*
 * The pages before the application's frame draw with plain controls in the kit's look: the control kit would
 * double the time until someone can sign in.
 */
export const PlainInput = ({ className = '', ...props }: ComponentProps<'input'>) => (
  <input
    {...props}
    className={`h-11 w-full rounded-lg border border-border-default bg-surface-card px-3 text-base text-neutral-900 transition-colors placeholder:text-neutral-400 hover:border-primary-600 focus:border-primary-600 focus:shadow-primary focus:outline-2 focus:outline-primary-600/20 aria-invalid:border-danger-400 aria-invalid:focus:outline-danger-400/20 ${className}`}
  />
);
