/** Legal and accounting services: the heading of all that accountants charge for. Large firms have to be more exact. */
const HEADING = '9982';

const BUSINESS_TAXES = '998231';
const PERSONAL_TAXES = '998232';

/** The first that fits counts: a tax audit is an audit, and a deed with tax advice a legal document. */
const CODES: [words: RegExp, code: string][] = [
  [/\baudits?\b/i, '998221'],
  [/\bpayroll\b/i, '998223'],
  [/\b(deeds?|incorporation|registrar|roc|mca|company law|societies)\b/i, '998214'],
  [/\b(gst\w*|tds|tcs)\b/i, BUSINESS_TAXES],
  [/\b(tax(es|ation)?|itr)\b/i, PERSONAL_TAXES],
  [/\b(book-?keeping|accounting)\b/i, '998222'],
];

/** The code of what a line charges for. `section` is that of the firm's prices which the work belongs to. */
export const serviceCodeOf = (description: string, section: string | null, isForPerson: boolean) => {
  const known = [description, section ?? ''].flatMap(
    text => CODES.find(([words]) => words.test(text))?.[1] ?? [],
  );
  const code = known[0] ?? HEADING;
  return code === PERSONAL_TAXES && !isForPerson ? BUSINESS_TAXES : code;
};
