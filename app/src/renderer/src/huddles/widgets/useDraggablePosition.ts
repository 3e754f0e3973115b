import {
  type CSSProperties,
  type PointerEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';

const EDGE_MARGIN_PX = 12;
/** It lies above everything, and would cover the handle. */
const TITLE_BAR_PX = 48;

/** From the window's upper left corner to that of the widget. */
type WidgetPosition = { x: number; y: number };

const readStored = (key: string): WidgetPosition | null => {
  try {
    const { x, y } = JSON.parse(localStorage.getItem(key) ?? '{}') as Record<string, unknown>;
    return typeof x === 'number' && typeof y === 'number' ? { x, y } : null;
  } catch {
    return null;
  }
};

const writeStored = (key: string, position: WidgetPosition) => {
  try {
    localStorage.setItem(key, JSON.stringify(position));
  } catch {
    // It begins at its usual place next time.
  }
};

const within = (value: number, least: number, room: number) =>
  Math.min(Math.max(value, least), Math.max(least, room - EDGE_MARGIN_PX));

const clampToViewport = ({ x, y }: WidgetPosition, widget: HTMLElement | null): WidgetPosition => ({
  x: within(x, EDGE_MARGIN_PX, innerWidth - (widget?.offsetWidth ?? 0)),
  y: within(y, TITLE_BAR_PX + EDGE_MARGIN_PX, innerHeight - (widget?.offsetHeight ?? 0)),
});

const isSame = (one: WidgetPosition, other: WidgetPosition) => one.x === other.x && one.y === other.y;

/**
 * Lets a floating widget be dragged by its handle, and remembers where it was left. It always stands inside the window:
 * nobody could answer or leave a call whose buttons are out of sight.
 */
export const useDraggablePosition = (
  storageKey: string,
  widget: RefObject<HTMLElement | null>,
  initialStyle: CSSProperties,
) => {
  const [position, setPosition] = useState(() => readStored(storageKey));
  const grab = useRef<WidgetPosition | null>(null);
  const [isDragging, setIsDragging] = useState(false);

  useLayoutEffect(() => {
    const comeBack = () =>
      setPosition(current => {
        const inside = current && clampToViewport(current, widget.current);
        return inside && !isSame(inside, current) ? inside : current;
      });
    comeBack();
    addEventListener('resize', comeBack);
    const growth = new ResizeObserver(comeBack);
    if (widget.current) growth.observe(widget.current);
    return () => {
      growth.disconnect();
      removeEventListener('resize', comeBack);
    };
  }, [widget]);

  const latest = useRef(position);
  useEffect(() => {
    latest.current = position;
  }, [position]);

  const startDrag = (event: PointerEvent<HTMLElement>) => {
    if (event.button !== 0 || (event.target as Element).closest('button')) return;
    const corner = widget.current?.getBoundingClientRect();
    if (!corner) return;
    grab.current = { x: event.clientX - corner.left, y: event.clientY - corner.top };
    event.currentTarget.setPointerCapture(event.pointerId);
    setIsDragging(true);
  };
  const drag = ({ clientX, clientY }: PointerEvent) => {
    if (!grab.current) return;
    const wanted = { x: clientX - grab.current.x, y: clientY - grab.current.y };
    setPosition(clampToViewport(wanted, widget.current));
  };
  const endDrag = (event: PointerEvent<HTMLElement>) => {
    if (!grab.current) return;
    grab.current = null;
    event.currentTarget.releasePointerCapture(event.pointerId);
    setIsDragging(false);
    if (latest.current) writeStored(storageKey, latest.current);
  };

  return {
    style: position ? { left: position.x, top: position.y } : initialStyle,
    handle: {
      onPointerDown: startDrag,
      onPointerMove: drag,
      onPointerUp: endDrag,
      onPointerCancel: endDrag,
      className: `touch-none select-none ${isDragging ? 'cursor-grabbing' : 'cursor-grab'}`,
    },
  };
};
