const FILES = ['[Attached Image', '[Attached Video', '[Attached Document:'];
const CAPTION = ' - Caption:';

/** A file stands in a message's text as "[Attached Image - Caption: See this]": what is left to read is the caption. */
export const cleanWhatsAppBody = (body: string): string => {
  const start = FILES.find(file => body.startsWith(file));
  if (!start || !body.endsWith(']')) return body;
  const rest = body.slice(start.length, -1);
  const [name = '', ...caption] = rest.split(CAPTION);
  const isFileAlone = start.endsWith(':') ? name !== '' && !name.includes(']') : name === '';
  return isFileAlone ? caption.join(CAPTION).trim() : body;
};
