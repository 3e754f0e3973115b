import { Tokenizer } from 'htmlparser2';

const HIDDEN = new Set(['script', 'style', 'template', 'noscript', 'svg', 'title']);
const LINES = new Set(
  'address article aside blockquote br dd div dl dt footer form h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section table tr ul'.split(
    ' ',
  ),
);
const CELLS = new Set(['td', 'th']);

const ignore = () => undefined;

/** What a reader of the page sees, line by line. Looks at each tag by itself: strangers nest them without end. */
export const textOfHtml = (html: string) => {
  let [text, hiddenDepth, opened] = ['', 0, ''];
  // Asking the text itself for its end would copy all of it, at each cell anew.
  let isAtStart = true;
  const add = (piece: string) => {
    text += piece;
    isAtStart = piece === '\n' || (isAtStart && piece.trim() === '');
  };
  const nameAt = (start: number, end: number) => html.slice(start, end).toLowerCase();
  const close = (name: string) => {
    if (HIDDEN.has(name)) hiddenDepth = Math.max(0, hiddenDepth - 1);
    else if (LINES.has(name)) add('\n');
  };
  const page = new Tokenizer(
    {},
    {
      onopentagname: (start, end) => {
        opened = nameAt(start, end);
        if (HIDDEN.has(opened)) hiddenDepth += 1;
        else if (LINES.has(opened)) add('\n');
        else if (CELLS.has(opened) && !isAtStart) add('\t');
      },
      onselfclosingtag: () => {
        if (opened === 'svg') close(opened);
      },
      onclosetag: (start, end) => close(nameAt(start, end)),
      ontext: (start, end) => {
        if (hiddenDepth === 0) add(html.slice(start, end).replaceAll(/\s{2,}|[^\S ]/g, ' '));
      },
      ontextentity: codePoint => {
        if (hiddenDepth === 0) add(String.fromCodePoint(codePoint).replace(/\s/, ' '));
      },
      onattribdata: ignore,
      onattribend: ignore,
      onattribentity: ignore,
      onattribname: ignore,
      oncdata: ignore,
      oncomment: ignore,
      ondeclaration: ignore,
      onend: ignore,
      onopentagend: ignore,
      onprocessinginstruction: ignore,
    },
  );
  page.write(html);
  page.end();
  return text;
};
