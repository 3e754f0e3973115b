import { fileURLToPath } from 'node:url';

/** Each of the files knows one script. */
const SCRIPTS = {
  devanagari: /\p{Script=Devanagari}/u,
  bengali: /\p{Script=Bengali}/u,
  gujarati: /\p{Script=Gujarati}/u,
  gurmukhi: /\p{Script=Gurmukhi}/u,
  kannada: /\p{Script=Kannada}/u,
  malayalam: /\p{Script=Malayalam}/u,
  oriya: /\p{Script=Oriya}/u,
  tamil: /\p{Script=Tamil}/u,
  telugu: /\p{Script=Telugu}/u,
};

const fileOf = (name: string, weight: number) =>
  fileURLToPath(import.meta.resolve(`@fontsource/${name}-${weight}-normal.woff`));
const font = (name: string) => ({ normal: fileOf(name, 400), bold: fileOf(name, 700) });

export const PDF_FONTS = {
  latin: font('noto-sans/files/noto-sans-latin'),
  // With the rupee sign.
  latinExtended: font('noto-sans/files/noto-sans-latin-ext'),
  ...Object.fromEntries(
    Object.keys(SCRIPTS).map(script => [
      script,
      font(`noto-sans-${script}/files/noto-sans-${script}-${script}`),
    ]),
  ),
};

/** Accents, joiners and the stroke that ends a verse go with the letter before them. */
const GOES_ALONG = /[\p{Script=Inherited}\u0964\u0965]/u;
const BASIC = /[\0-\u00ff\u2000-\u206f\u20ac\u2122\u2212]/;

const fontOf = (character: string, fontBefore: string) => {
  if (BASIC.test(character) && !GOES_ALONG.test(character)) return 'latin';
  if (GOES_ALONG.test(character)) return fontBefore;
  const script = Object.entries(SCRIPTS).find(([, letters]) => letters.test(character));
  return script?.[0] ?? 'latinExtended';
};

export type FontRun = { text: string; font: string };

/** What has no place for a new line gets some, or a table would grow beyond the page. */
const breakable = (text: string) => text.replaceAll(/(?:[^\s\p{M}]\p{M}*){30}(?=[^\s\p{M}])/gu, '$&\u200b');

/** The text in parts that one font can write. */
export const fontRuns = (text: string) => {
  const runs: FontRun[] = [];
  for (const character of breakable(text)) {
    const last = runs.at(-1);
    const font = fontOf(character, last?.font ?? 'latin');
    if (last?.font === font) last.text += character;
    else runs.push({ text: character, font });
  }
  return runs;
};
