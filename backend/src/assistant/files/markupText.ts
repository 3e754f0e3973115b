import { Parser } from 'htmlparser2';

/** How an office program marks up its text. Elements that stand for a character are named with it. */
type Markup = { texts: string[]; lines: string[]; characters: Record<string, string> };

export const WORD: Markup = {
  texts: ['w:t'],
  lines: ['w:p'],
  characters: { 'w:tab': '\t', 'w:br': '\n', 'w:cr': '\n' },
};
export const SLIDES: Markup = { texts: ['a:t'], lines: ['a:p'], characters: { 'a:br': '\n' } };
export const OPEN_DOCUMENT: Markup = {
  texts: ['text:p', 'text:h'],
  lines: ['text:p', 'text:h'],
  characters: { 'text:tab': '\t', 'text:s': ' ', 'text:line-break': '\n' },
};

export const textOfXml = (xml: string, { texts, lines, characters }: Markup) => {
  let [text, depth] = ['', 0];
  const parser = new Parser(
    {
      onopentagname: name => {
        if (texts.includes(name)) depth += 1;
        text += characters[name] ?? '';
      },
      onclosetag: name => {
        if (texts.includes(name)) depth -= 1;
        if (lines.includes(name)) text += '\n';
      },
      ontext: words => {
        if (depth > 0) text += words;
      },
    },
    { xmlMode: true },
  );
  parser.end(xml);
  return text;
};
