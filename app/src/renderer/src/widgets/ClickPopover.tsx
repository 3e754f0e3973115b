import { Popover } from '@morvela/ui';
import { type ComponentProps, type KeyboardEvent, useEffect, useRef, useState } from 'react';

type Props = Pick<ComponentProps<typeof Popover>, 'title' | 'placement' | 'content' | 'children'>;

const buttonsOf = (panel: HTMLElement) => [...panel.querySelectorAll('button')];

/** Opens at a click on its button. The keyboard goes into it, and comes back to the button with Escape or past its end. */
export const ClickPopover = ({ content, children, ...rest }: Props) => {
  const [isOpen, setIsOpen] = useState(false);
  const opener = useRef<HTMLElement>(null);
  const panel = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) return undefined;
    // It is out of sight until the next frame, and can't take the focus before.
    const frame = requestAnimationFrame(
      () => panel.current && (buttonsOf(panel.current)[0] ?? panel.current).focus({ preventScroll: true }),
    );
    return () => cancelAnimationFrame(frame);
  }, [isOpen]);

  const handleOpenChange = (open: boolean) => {
    if (open) opener.current = document.activeElement as HTMLElement;
    setIsOpen(open);
  };
  const handleKey = (event: KeyboardEvent<HTMLElement>) => {
    const buttons = buttonsOf(event.currentTarget);
    const last = event.shiftKey ? buttons[0] : buttons.at(-1);
    const isLeaving = event.key === 'Tab' && (!last || last === document.activeElement);
    if (event.key !== 'Escape' && !isLeaving) return;
    event.preventDefault();
    setIsOpen(false);
    opener.current?.focus();
  };

  return (
    <Popover
      {...rest}
      trigger="click"
      open={isOpen}
      onOpenChange={handleOpenChange}
      destroyOnHidden
      content={
        <div ref={panel} tabIndex={-1} role="presentation" onKeyDown={handleKey} className="outline-none">
          {typeof content === 'function' ? content() : content}
        </div>
      }
    >
      {children}
    </Popover>
  );
};
