import { type ComponentProps, type PointerEvent, type SyntheticEvent, useState } from 'react';

export const TASK_COL_MIN = 160;
export const TASK_COL_MAX = 640;
export const TASK_COL_DEFAULT = 240;

/** How far an arrow key moves the edge. */
const KEY_STEP = 16;

type Props = ComponentProps<'th'> & { width?: number; onResize?: (width: number) => void };

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** A header cell. Given a width and an action, its right edge can be dragged, or moved with the arrow keys. */
export const ResizableTitle = ({ width, onResize, children, ...rest }: Props) => {
  const edge = typeof width === 'number' && onResize && <Edge width={width} onResize={onResize} />;
  // The edge reaches over the next cell.
  const look = `${edge ? 'z-3' : 'z-2'} ${rest.onClick ? 'cursor-pointer' : ''}`;
  return (
    <th {...rest} className={`sticky top-0 h-10 border-b bg-surface-page px-2 text-left ${look}`}>
      {children}
      {edge}
    </th>
  );
};

const within = (width: number) => Math.min(TASK_COL_MAX, Math.max(TASK_COL_MIN, width));

const Edge = ({ width, onResize }: { width: number; onResize: (width: number) => void }) => {
  // The column may be wider than it has to be: the first step starts from what is seen.
  const [seenWidth, setSeenWidth] = useState(width);
  const look = ({ currentTarget }: SyntheticEvent<HTMLElement>) =>
    setSeenWidth(within(currentTarget.closest('th')!.offsetWidth));
  const drag = (event: PointerEvent<HTMLElement>) => {
    // Neither a sort nor a selection of text begins here.
    event.stopPropagation();
    event.preventDefault();
    const startX = event.clientX;
    const startWidth = event.currentTarget.closest('th')!.offsetWidth;
    const released = new AbortController();
    const release = () => released.abort();
    const follow = (move: globalThis.PointerEvent) => onResize(within(startWidth + move.clientX - startX));
    window.addEventListener('pointermove', follow, released);
    window.addEventListener('pointerup', release, released);
    window.addEventListener('pointercancel', release, released);
  };
  return (
    <span className="absolute inset-y-0 -right-1 z-1 flex w-2 justify-center before:my-2 before:w-px before:bg-border-default hover:before:bg-primary-600 has-focus-visible:before:w-0.5 has-focus-visible:before:bg-primary-600">
      <input
        type="range"
        aria-label="Column width"
        min={TASK_COL_MIN}
        max={TASK_COL_MAX}
        step={KEY_STEP}
        value={seenWidth}
        onFocus={look}
        onChange={({ target }) => {
          setSeenWidth(target.valueAsNumber);
          onResize(target.valueAsNumber);
        }}
        onPointerDown={drag}
        onClick={stop}
        className="absolute inset-0 size-full cursor-col-resize touch-none opacity-0"
      />
    </span>
  );
};
