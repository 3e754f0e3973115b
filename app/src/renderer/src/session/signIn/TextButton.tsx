import type { ComponentProps } from 'react';

export const TextButton = ({ className = '', ...props }: ComponentProps<'button'>) => (
  <button
    {...props}
    type="button"
    className={`inline-flex cursor-pointer items-center gap-1.5 rounded text-[13px] font-medium text-primary-700 hover:underline focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-primary-600 ${className}`}
  />
);
