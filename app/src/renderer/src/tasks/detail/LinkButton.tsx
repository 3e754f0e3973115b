import type { ComponentProps } from 'react';

/** A button that reads like a part of its sentence. */
export const LinkButton = (props: ComponentProps<'button'>) => (
  <button
    {...props}
    type="button"
    className="cursor-pointer rounded text-left font-medium wrap-anywhere text-primary-700 hover:underline focus-visible:outline-2 focus-visible:outline-primary-600 disabled:cursor-default disabled:text-neutral-500 disabled:no-underline"
  />
);
