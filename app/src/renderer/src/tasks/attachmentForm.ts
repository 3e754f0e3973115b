/** Storage takes plain names only: accents and spaces are simplified, other scripts leave just the ending. */
const toPlainName = (name: string) =>
  name
    .replace(/[\u200B-\u200D\uFEFF]/g, '')
    .replace(/[\u202F\u00A0]/g, ' ')
    .normalize('NFD')
    .replace(/[^\x20-\x7E]/g, '');

export const attachmentForm = (file: File) => {
  const form = new FormData();
  form.append('file', file, toPlainName(file.name));
  return form;
};
