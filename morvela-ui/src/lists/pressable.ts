import type { KeyboardEvent } from 'react';

/**
 * Lets a card or row that holds other content act as a button; without an action it stays plain.
 * Keys pressed on a control inside it belong to that control.
 */
export const pressable = (onPress: (() => void) | undefined) =>
  onPress && {
    role: 'button',
    tabIndex: 0,
    onClick: () => onPress(),
    onKeyDown: (event: KeyboardEvent<HTMLElement>) => {
      if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
      event.preventDefault();
      onPress();
    },
  };
