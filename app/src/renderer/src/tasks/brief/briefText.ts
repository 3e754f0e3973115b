import { quoteFurtherLines } from '@morvela/contract/assistant';

/** The lines that there are, one below the other. */
export const linesOf = (...lines: (string | false | undefined)[]) => lines.filter(Boolean).join('\n');

/** A heading and its points, or the one that says why there are none. Further lines of a point are indented. */
export const listOf = (heading: string, points: readonly string[] | undefined, none: string) =>
  linesOf(heading, ...(points?.length ? points : [none]).map(point => `- ${quoteFurtherLines(point)}`));

export const inBrackets = (text: string | null | undefined) => (text ? ` (${text})` : '');

export const truncate = (text: string, length: number) =>
  text.length > length ? `${text.slice(0, length)}… (truncated)` : text;
