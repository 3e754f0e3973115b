import { Popover } from 'antd';
import type { KeyboardEvent, ReactElement, ReactNode } from 'react';
import { useEffect, useRef } from 'react';

export type ToolbarMenuProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** A column with the role "menu" that holds the items. */
  content: ReactNode;
  /** The trigger. */
  children: ReactElement;
};

export function ToolbarMenu({ open, onOpenChange, content, children }: ToolbarMenuProps) {
  return (
    <Popover
      open={open}
      onOpenChange={onOpenChange}
      trigger="click"
      placement="bottomLeft"
      arrow={false}
      destroyOnHidden
      classNames={{ container: 'min-w-[190px] p-1' }}
      content={<MenuKeys onClose={() => onOpenChange(false)}>{content}</MenuKeys>}
    >
      {children}
    </Popover>
  );
}

const menuItemsOf = (menu: HTMLElement) => [...menu.querySelectorAll<HTMLElement>('[role^="menuitem"]')];

/** Takes the keyboard into the open menu, moves it there and gives it back to the trigger at the end. */
function MenuKeys({ onClose, children }: { onClose: () => void; children: ReactNode }) {
  const menu = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const body = menu.current;
    const trigger = document.activeElement;
    if (!body) return undefined;
    // The popover is still out of sight here, and becomes focusable with the next frame.
    const frame = requestAnimationFrame(() => menuItemsOf(body)[0]?.focus({ preventScroll: true }));
    return () => {
      cancelAnimationFrame(frame);
      const keyboardIsLost =
        document.activeElement === document.body || body.contains(document.activeElement);
      if (keyboardIsLost && trigger instanceof HTMLElement) trigger.focus({ preventScroll: true });
    };
  }, []);

  const moveFocus = (event: KeyboardEvent<HTMLDivElement>) => {
    const items = menuItemsOf(event.currentTarget);
    const current = items.indexOf(document.activeElement as HTMLElement);
    const next = {
      ArrowDown: current + 1,
      ArrowUp: current - 1,
      Home: 0,
      End: -1,
    }[event.key];
    if (event.key === 'Escape' || event.key === 'Tab') onClose();
    if (next === undefined) return;
    event.preventDefault();
    items.at(next % items.length)?.focus();
  };

  return (
    <div ref={menu} role="presentation" onKeyDown={moveFocus}>
      {children}
    </div>
  );
}
