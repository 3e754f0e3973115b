import { type Dropdown as KitDropdown, LateOverlay } from '@morvela/ui';
import { type ComponentProps, type ReactNode, type RefObject, useState } from 'react';

type Props = Pick<ComponentProps<typeof KitDropdown>, 'menu' | 'align'> & {
  /** The button within: it has the focus again when the menu closes. */
  button: RefObject<HTMLButtonElement | null>;
  children: ReactNode;
};

/** A button with a menu that can be opened, walked through and left by keyboard too. */
export const ButtonMenu = ({ button, menu, align, children }: Props) => {
  const [isOpen, setIsOpen] = useState(false);
  const openOrClose = (open: boolean) => {
    setIsOpen(open);
    if (!open) button.current?.focus();
  };
  return (
    <LateOverlay open={isOpen} onOpenChange={openOrClose} trigger={children}>
      {(anchor, { Dropdown }) => (
        <Dropdown
          open={isOpen}
          onOpenChange={openOrClose}
          align={align}
          // oxlint-disable-next-line jsx-a11y/no-autofocus -- an opened menu takes the focus; nobody is typing here
          autoFocus
          trigger={['click']}
          placement="bottomRight"
          // The Enter that chooses an item would also press the first button of a dialog that the item opens.
          menu={{ ...menu, onClick: ({ domEvent }) => domEvent.preventDefault() }}
        >
          {anchor}
        </Dropdown>
      )}
    </LateOverlay>
  );
};
