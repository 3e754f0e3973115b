const SPACE_HOLD_MS = 350;

/** Space means something of its own in them. */
const SPACE_CONTROLS = [
  'input, textarea, select, button, a[href], summary, dialog, [contenteditable]:not([contenteditable="false"])',
  ...'dialog textbox combobox button checkbox radio switch slider listbox menu grid tab'
    .split(' ')
    .map(role => `[role="${role}"]`),
].join(', ');

const OVERLAY_MASKS = '.ant-modal-mask, .ant-drawer-mask, .ant-image-preview-mask';

const usesSpace = (target: EventTarget | null) =>
  target instanceof Element && target.closest(SPACE_CONTROLS) !== null;

const isHidden = (element: Element | null): boolean =>
  element instanceof HTMLElement && (element.style.display === 'none' || isHidden(element.parentElement));

/** The kit leaves the masks of closed overlays in the page, hidden. */
const isSomethingOpenAbove = () =>
  document.querySelector('dialog[open]') !== null ||
  [...document.querySelectorAll(OVERLAY_MASKS)].some(mask => !isHidden(mask));

const isSpace = ({ code, key }: KeyboardEvent) => (code ? code === 'Space' : key === ' ');

type Voice = {
  isBusy: () => boolean;
  begin: () => void;
  /** The key was released. */
  end: () => void;
  cancel: () => void;
  /** The window is no longer the one that people speak to. */
  leave: () => void;
};

/** Holding Space where it types nothing speaks to the assistant. Gives what stops listening to the keyboard. */
export const listenForSpace = ({ isBusy, begin, end, cancel, leave }: Voice) => {
  let hold: ReturnType<typeof setTimeout> | undefined;
  let isHeld = false;
  const stopListening = new AbortController();
  const { signal } = stopListening;

  const letGo = () => {
    clearTimeout(hold);
    isHeld = false;
  };

  const speak = () => {
    if (isBusy() || usesSpace(document.activeElement) || isSomethingOpenAbove()) return;
    isHeld = true;
    begin();
  };

  const press = (event: KeyboardEvent) => {
    if (event.key === 'Escape') {
      letGo();
      cancel();
      return;
    }
    if (!isSpace(event)) return;
    if (isHeld) {
      // The page would scroll at each repetition.
      event.preventDefault();
      return;
    }
    const { defaultPrevented, isComposing, repeat, altKey, ctrlKey, metaKey, shiftKey } = event;
    if (defaultPrevented || isComposing || repeat || isBusy()) return;
    if (altKey || ctrlKey || metaKey || shiftKey || usesSpace(event.target)) return;
    clearTimeout(hold);
    hold = setTimeout(speak, SPACE_HOLD_MS);
  };

  const release = (event: KeyboardEvent) => {
    if (!isSpace(event)) return;
    const wasHeld = isHeld;
    letGo();
    if (!wasHeld) return;
    event.preventDefault();
    end();
  };

  addEventListener('keydown', press, { signal });
  addEventListener('keyup', release, { signal });
  addEventListener(
    'blur',
    () => {
      letGo();
      leave();
    },
    { signal },
  );
  return () => {
    letGo();
    stopListening.abort();
  };
};
