const NAMED_ENTITIES: Partial<Record<string, string>> = {
  amp: '&',
  lt: '<',
  gt: '>',
  quot: '"',
  apos: "'",
  nbsp: '\u00A0',
  hellip: '…',
  mdash: '—',
  ndash: '–',
  lsquo: '‘',
  rsquo: '’',
  ldquo: '“',
  rdquo: '”',
  bull: '•',
  middot: '·',
  trade: '™',
  copy: '©',
  reg: '®',
  deg: '°',
  eacute: 'é',
  rupee: '₹',
  inr: '₹',
};

const MAX_CODE_POINT = 0x10_ff_ff;
const REFERENCE = /&(?:#x([\da-f]+)|#(\d+)|([a-z][a-z\d]{1,31}));/gi;

/** Providers escape texts that are shown as plain ones. What is no known reference stays as written. */
export const decodeHtmlEntities = (text: string) =>
  text.includes('&')
    ? text.replaceAll(REFERENCE, (written, hex?: string, decimal?: string, name = '') => {
        if (name)
          return (
            (Object.hasOwn(NAMED_ENTITIES, name.toLowerCase()) && NAMED_ENTITIES[name.toLowerCase()]) ||
            written
          );
        return characterOf(hex ? Number.parseInt(hex, 16) : Number(decimal)) ?? written;
      })
    : text;

export const decodeHtmlEntitiesOptional = (text: string | undefined) =>
  text === undefined ? undefined : decodeHtmlEntities(text);

const characterOf = (codePoint: number) =>
  codePoint <= MAX_CODE_POINT && !(codePoint >= 0xd8_00 && codePoint <= 0xdf_ff)
    ? String.fromCodePoint(codePoint)
    : null;
