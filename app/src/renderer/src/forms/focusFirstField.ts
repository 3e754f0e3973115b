/** A choice that comes first is no field to type in, unless the form marks it as where one begins. */
const FIRST_FIELD = '[data-first-field], input:not(:disabled):not([type="radio"]), textarea';

/** Typing can begin where a form, or a part of it, has just appeared: `<div key={part} ref={focusFirstField}>`. */
export const focusFirstField = (part: HTMLElement | null) =>
  part?.querySelector<HTMLElement>(FIRST_FIELD)?.focus();
