import type { KeyboardEvent } from 'react';

/** A table row that opens by a click and by Enter. A row with a button for that needs the click alone. */
export const openableRow = (open: () => void) => ({
  className:
    'cursor-pointer focus-visible:outline-2 focus-visible:-outline-offset-2 focus-visible:outline-primary-600',
  tabIndex: 0,
  onClick: open,
  onKeyDown: ({ key, repeat, target, currentTarget }: KeyboardEvent) => {
    // What has the focus inside the row has an Enter of its own.
    if (key === 'Enter' && !repeat && target === currentTarget) open();
  },
});
