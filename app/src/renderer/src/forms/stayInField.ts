import type { MouseEvent } from 'react';

/**
 * For the buttons of a form: a field that is left may show an error, which would move the pressed button away from
 * under the pointer.
 */
export const stayInField = (event: MouseEvent) => event.preventDefault();
