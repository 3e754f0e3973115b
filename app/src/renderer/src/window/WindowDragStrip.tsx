import './windowDrag.css';

/** Lets the window be moved where a screen has no header. Clicks pass through it. */
export const WindowDragStrip = () => (
  <div aria-hidden className="window-drag pointer-events-none fixed inset-x-0 top-0 z-[10000] h-10" />
);
