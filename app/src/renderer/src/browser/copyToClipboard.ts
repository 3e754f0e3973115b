/** Puts a text on the clipboard and answers whether that worked. */
export const copyToClipboard = async (text: string): Promise<boolean> => {
  // The second is missing on pages that did not come over a secure connection.
  for (const clipboard of [window.api?.clipboard, navigator.clipboard as Clipboard | undefined]) {
    if (!clipboard?.writeText) continue;
    try {
      await clipboard.writeText(text);
      return true;
    } catch (error) {
      console.warn('Copying failed', error);
    }
  }
  return copyBySelection(text);
};

const OUT_OF_SIGHT = 'position:fixed;top:0;left:-9999px;width:2em;height:2em;padding:0;border:0';

const copyBySelection = (text: string) => {
  const field = document.createElement('textarea');
  field.value = text;
  field.readOnly = true;
  field.style.cssText = OUT_OF_SIGHT;
  // An open dialog takes the focus back from anything outside it.
  const dialog = Array.from(document.querySelectorAll('[role="dialog"]')).at(-1);
  (dialog ?? document.body).append(field);
  try {
    field.focus({ preventScroll: true });
    field.select();
    return document.execCommand('copy');
  } catch (error) {
    console.error('Copying failed', error);
    return false;
  } finally {
    field.remove();
  }
};
