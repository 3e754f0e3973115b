import { LateOverlay, type Popover as KitPopover } from '@morvela/ui';
import { type ComponentProps, type KeyboardEvent, useRef, useState } from 'react';

type Props = Pick<ComponentProps<typeof KitPopover>, 'title' | 'placement' | 'content' | 'children'>;

const buttonsOf = (panel: HTMLElement) => [...panel.querySelectorAll('button')];

// The panel is out of sight until the next frame, and can't take the focus before.
const enterPanel = (panel: HTMLElement | null) => {
  const frame = requestAnimationFrame(
    () => panel && (buttonsOf(panel)[0] ?? panel).focus({ preventScroll: true }),
  );
  return () => cancelAnimationFrame(frame);
};

/** Opens at a click on its button. The keyboard goes into it, and comes back to the button with Escape or past its end. */
export const ClickPopover = ({ content, children, ...rest }: Props) => {
  const [isOpen, setIsOpen] = useState(false);
  // A quick second opening finds the first one's panel still fading out, and is to enter it all the same.
  const [openings, setOpenings] = useState(0);
  const opener = useRef<HTMLElement>(null);

  const handleOpenChange = (open: boolean) => {
    if (open) {
      opener.current = document.activeElement as HTMLElement;
      setOpenings(openings + 1);
    }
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
    <LateOverlay open={isOpen} onOpenChange={handleOpenChange} trigger={children}>
      {(anchor, { Popover }) => (
        <Popover
          {...rest}
          trigger="click"
          open={isOpen}
          onOpenChange={handleOpenChange}
          destroyOnHidden
          content={
            <div
              key={openings}
              ref={enterPanel}
              tabIndex={-1}
              role="presentation"
              onKeyDown={handleKey}
              className="outline-none"
            >
              {typeof content === 'function' ? content() : content}
            </div>
          }
        >
          {anchor}
        </Popover>
      )}
    </LateOverlay>
  );
};
