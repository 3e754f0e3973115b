/** The address or phone number behind a name: "Asha <asha@rao.example>", "Asha (+91 98450 12345)". */
export const parseSenderAddress = (from: string | undefined): string | undefined => {
  const text = from?.trim() ?? '';
  const start = text.indexOf('<');
  const end = text.indexOf('>', start + 2);
  if (start !== -1 && end !== -1) return text.slice(start + 1, end).trim() || undefined;
  const inBrackets = text.endsWith(')') ? text.slice(text.lastIndexOf('(') + 1, -1).trim() : '';
  if (/\d/.test(inBrackets)) return inBrackets;
  return text.includes('@') || /^\+?[\d -]{6,}$/.test(text) ? text : undefined;
};

/** Without the address behind it, and without quotation marks. */
export const senderName = (from: string): string => {
  let name = from.replace(/<[^<>]*>/, '').trim();
  while (/^["']/.test(name)) name = name.slice(1).trimStart();
  while (/["']$/.test(name)) name = name.slice(0, -1).trimEnd();
  return name || from.trim();
};

/** WhatsApp conversations have the number of their messages behind the name. */
export const withoutCount = (sender: string) => sender.replace(/ ?\(\d+\)$/, '');
