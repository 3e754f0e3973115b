import { fireEvent } from '@testing-library/react';

/** Types letter by letter without a pause, however busy the machine is. */
export const typeQuickly = (field: Element, text: string) => {
  for (let end = 1; end <= text.length; end++)
    fireEvent.change(field, { target: { value: text.slice(0, end) } });
};
