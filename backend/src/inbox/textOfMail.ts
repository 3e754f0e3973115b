import { textOfHtml } from '../files/textOfHtml.ts';

/** Of a longer page nobody reads more in a conversation, and reading it would keep others waiting. */
const LONGEST_PAGE = 500_000;
const PREVIEW_LENGTH = 200;

/** A page as plain text, without the gaps that its layout leaves. */
export const textOfMail = (html: string) =>
  textOfHtml(html.slice(0, LONGEST_PAGE))
    .split('\n')
    .map(line => line.trim())
    .filter((line, index, lines) => line !== '' || lines[index - 1] !== '')
    .join('\n')
    .trim();

export const previewOf = (text: string) =>
  text
    .slice(0, PREVIEW_LENGTH * 10)
    .replaceAll(/\s+/g, ' ')
    .trim()
    .slice(0, PREVIEW_LENGTH)
    .toWellFormed();
