/** What a spreadsheet would take for a formula, it shows as text with an apostrophe in front. */
const FORMULA_START = /^[=+\-@\t\r]/;
const NEEDS_QUOTES = /[",\r\n]/;

export const CSV_TYPE = 'text/csv; charset=utf-8';
/** Tells spreadsheets that Indian scripts follow. */
export const CSV_START = '\uFEFF';

/** One line of a CSV file, whatever the cells hold. */
export const csvLine = (cells: readonly (string | number | null | undefined)[]) =>
  `${cells.map(toCell).join(',')}\r\n`;

const toCell = (value: string | number | null | undefined) => {
  const text = String(value ?? '');
  const safe = typeof value === 'string' && FORMULA_START.test(text) ? `'${text}` : text;
  return NEEDS_QUOTES.test(safe) ? `"${safe.replaceAll('"', '""')}"` : safe;
};
