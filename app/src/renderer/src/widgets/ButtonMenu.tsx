import { Dropdown } from '@morvela/ui';
import type { ComponentProps, RefObject } from 'react';

type Props = Pick<ComponentProps<typeof Dropdown>, 'menu' | 'align' | 'children'> & {
  /** The button within: it has the focus again when the menu closes. */
  button: RefObject<HTMLButtonElement | null>;
};

/** A button with a menu that can be opened, walked through and left by keyboard too. */
export const ButtonMenu = ({ button, menu, ...rest }: Props) => (
  <Dropdown
    {...rest}
    // oxlint-disable-next-line jsx-a11y/no-autofocus -- an opened menu takes the focus; nobody is typing here
    autoFocus
    trigger={['click']}
    placement="bottomRight"
    onOpenChange={open => !open && button.current?.focus()}
    // The Enter that chooses an item would also press the first button of a dialog that the item opens.
    menu={{ ...menu, onClick: ({ domEvent }) => domEvent.preventDefault() }}
  />
);
