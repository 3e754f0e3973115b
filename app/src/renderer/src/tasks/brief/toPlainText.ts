/** The words of a message, for a reader who sees no layout. */
export const toPlainText = (body: string, isHtml: boolean): string =>
  (isHtml ? withoutTags(body) : body)
    .replace(/[ \t]+/g, ' ')
    .replace(/(?:\r?\n){3,}/g, '\n\n')
    .trim();

/** Strangers write these bodies: no pattern may look through the rest of one again and again. */
const withoutTags = (html: string) =>
  html
    .replace(/<(style|script)\b[^<>]*>[\s\S]*?(?:<\/\1\s*>|$)/gi, ' ')
    .replace(/<br\s*(?:\/\s*)?>/gi, '\n')
    .replace(/<\/p\s*>/gi, '\n')
    .replace(/<[^<>]*>/g, ' ')
    .replaceAll('&nbsp;', ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>');
