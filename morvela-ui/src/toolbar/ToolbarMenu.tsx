import type { Popover as AntPopover } from 'antd';
import {
  useEffect,
  useLayoutEffect,
  useRef,
  type ComponentRef,
  type KeyboardEvent,
  type ReactNode,
} from 'react';
import { LateOverlay } from '../controls/LateOverlay.tsx';
import { walkItems } from '../controls/walkItems.ts';

export type ToolbarMenuProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** A column with the role "menu" that holds the items. */
  content: ReactNode;
  placement?: 'bottomLeft' | 'bottomRight';
  /** The trigger. */
  children: ReactNode;
};

const itemsOf = (menu: HTMLElement) => [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]')];

const firstControl = (menu: HTMLElement) => menu.querySelector('input') ?? itemsOf(menu)[0];

// The popover is still out of sight when its content appears, and can take the focus with the next frame.
const enterMenu = (menu: HTMLElement | null) => {
  const frame = requestAnimationFrame(() => menu && firstControl(menu)?.focus({ preventScroll: true }));
  return () => cancelAnimationFrame(frame);
};

export function ToolbarMenu({
  open,
  onOpenChange,
  content,
  placement = 'bottomLeft',
  children,
}: ToolbarMenuProps) {
  const popover = useRef<ComponentRef<typeof AntPopover>>(null);
  const opener = useRef<HTMLElement>(null);

  // A menu that closes hands the keyboard back to its trigger, unless the person has gone on to something else.
  useEffect(() => {
    if (open) opener.current = document.activeElement as HTMLElement;
    else if (popover.current?.popupElement?.contains(document.activeElement)) opener.current?.focus();
  }, [open]);

  // A choice may move the trigger, as a filter in force does that adds a row above it.
  useLayoutEffect(() => {
    if (open) popover.current?.forceAlign();
  });

  const handleKey = (event: KeyboardEvent<HTMLElement>) => {
    if (event.key === 'Escape' || event.key === 'Tab') onOpenChange(false);
    walkItems(event, itemsOf(event.currentTarget));
  };

  return (
    <LateOverlay open={open} onOpenChange={onOpenChange} trigger={children}>
      {(anchor, { Popover }) => (
        <Popover
          ref={popover}
          open={open}
          onOpenChange={onOpenChange}
          trigger="click"
          placement={placement}
          arrow={false}
          destroyOnHidden
          classNames={{ container: 'min-w-[190px] max-w-sm p-1' }}
          content={
            <div ref={enterMenu} role="presentation" onKeyDown={handleKey}>
              {content}
            </div>
          }
        >
          {anchor}
        </Popover>
      )}
    </LateOverlay>
  );
}
