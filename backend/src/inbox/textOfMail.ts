import { textOfHtml } from '../files/textOfHtml.ts';

/** Of a longer page nobody reads more in a conversation, and reading it would keep others waiting. */
const LONGEST_PAGE = 500_000;
const PREVIEW_LENGTH = 200;

/** A page as plain text, without the gaps that its layout leaves. */
export const textOfMail = (html: string, longest = LONGEST_PAGE) =>
  textOfHtml(html.slice(0, longest))
    .split('\n')
    .map(line => line.trim())
    .filter((line, index, lines) => line !== '' || lines[index - 1] !== '')
    .join('\n')
    .trim();

const MOST_TAGS = 100_000;
const MOST_OPEN_TAGS = 3000;
/** Where another one begins or the page goes on, these have ended too. */
const ENDED_BY_OTHERS = new Set(
  'area br col dd dt hr img input li link meta option p source tbody td tfoot th thead tr wbr'.split(' '),
);

/** Some pages bring whatever shows them to a standstill, with elements beyond number or within each other without end. */
export const isTangled = (html: string) => {
  const open = new Map<string, number>();
  let [count, openCount] = [0, 0];
  for (const [, slash, tag = ''] of html.matchAll(/<(\/?)([a-z][a-z0-9]*)/gi)) {
    count += 1;
    const name = tag.toLowerCase();
    const same = open.get(name) ?? 0;
    if (!ENDED_BY_OTHERS.has(name) && (!slash || same > 0)) {
      const change = slash ? -1 : 1;
      open.set(name, same + change);
      openCount += change;
    }
    if (count > MOST_TAGS || openCount > MOST_OPEN_TAGS) return true;
  }
  return false;
};

export const previewOf = (text: string) =>
  text
    .slice(0, PREVIEW_LENGTH * 10)
    .replaceAll(/\s+/g, ' ')
    .trim()
    .slice(0, PREVIEW_LENGTH)
    .toWellFormed();
