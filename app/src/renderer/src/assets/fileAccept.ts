/**
 * Which files an upload field takes: endings (".pdf"), families ("image/*") and full media types, separated by
 * commas.
 */
export const DEFAULT_ACCEPT = '.pdf,application/pdf';

const entriesOf = (accept: string) =>
  accept
    .split(',')
    .map(entry => entry.trim().toLowerCase())
    .filter(Boolean);

/** A system may know no media type for a file, so either side of the list is enough. */
export const fileMatchesAccept = (file: Pick<File, 'name' | 'type'>, accept: string) => {
  const entries = entriesOf(accept);
  const name = file.name.toLowerCase();
  const type = file.type.toLowerCase();
  return (
    entries.length === 0 ||
    entries.some(entry => {
      if (entry.startsWith('.')) return name.endsWith(entry);
      return entry.endsWith('/*') ? type.startsWith(entry.slice(0, -1)) : type === entry;
    })
  );
};

/** How files of these types begin. */
const STARTS: Partial<Record<string, RegExp>> = {
  'application/pdf': /%PDF-/,
  'image/png': /^.PNG/,
  'image/jpeg': /^ÿØÿ/,
  'image/webp': /^RIFF.{4}WEBP/s,
};
const START_BYTES = 1024;

/** A browser tells the type by the name alone: a renamed or broken file would be taken, and then opened by nobody. */
export const isWhatItsNameSays = async (file: File) => {
  const start = await file.slice(0, START_BYTES).arrayBuffer();
  return STARTS[file.type]?.test(new TextDecoder('latin1').decode(start)) ?? true;
};

/** Which words of the catalogue tell what is taken. */
export const describeAccept = (accept: string) => {
  const takesPdf = /pdf/i.test(accept);
  const takesImages = /image/i.test(accept);
  if (takesPdf) return takesImages ? 'pdfOrImage' : 'pdfOnly';
  return takesImages ? 'imageOnly' : 'acceptedFiles';
};

const orList = new Intl.ListFormat('en-IN', { type: 'disjunction' });

/** The kinds of file by name: "PNG, JPG or WEBP". */
export const acceptedTypeNames = (accept: string) => {
  const entries = entriesOf(accept);
  const endings = entries.filter(entry => entry.startsWith('.')).map(ending => ending.slice(1).toUpperCase());
  return orList.format(endings.length > 0 ? endings : entries);
};
