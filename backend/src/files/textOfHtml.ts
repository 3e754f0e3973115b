import { Parser } from 'htmlparser2';

const HIDDEN = new Set(['script', 'style', 'template', 'noscript', 'svg', 'title']);
const LINES = new Set(
  'address article aside blockquote br dd div dl dt footer form h1 h2 h3 h4 h5 h6 header hr li main nav ol p pre section table tr ul'.split(
    ' ',
  ),
);

/** What a reader of the page sees, line by line. */
export const textOfHtml = (html: string) => {
  let [text, hiddenDepth] = ['', 0];
  const parser = new Parser({
    onopentagname: name => {
      if (HIDDEN.has(name)) hiddenDepth += 1;
      else if (LINES.has(name)) text += '\n';
    },
    onclosetag: name => {
      if (HIDDEN.has(name)) hiddenDepth -= 1;
      else if (LINES.has(name)) text += '\n';
      else if (name === 'td' || name === 'th') text += '\t';
    },
    ontext: words => {
      if (hiddenDepth === 0) text += words.replaceAll(/\s+/g, ' ');
    },
  });
  parser.end(html);
  return text;
};
