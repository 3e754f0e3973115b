const FIRST_FIELD = 'input:not(:disabled):not([type="radio"]), textarea';

/** Typing can begin where a form, or a part of it, has just appeared: `<div key={part} ref={focusFirstField}>`. */
export const focusFirstField = (part: HTMLElement | null) =>
  part?.querySelector<HTMLElement>(FIRST_FIELD)?.focus();
