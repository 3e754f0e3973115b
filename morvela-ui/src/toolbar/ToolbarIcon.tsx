import type { ReactNode } from 'react';

/** Any icon at the size of a toolbar's text. */
export const ToolbarIcon = ({ children }: { children: ReactNode }) => (
  <span aria-hidden className="inline-flex [&>svg]:size-3.5">
    {children}
  </span>
);
