const writesLines = (target: EventTarget | null) =>
  target instanceof HTMLTextAreaElement || (target instanceof HTMLElement && target.isContentEditable);

const actsOnce = ({ key, ctrlKey, metaKey, target }: KeyboardEvent) =>
  key === 'Escape' ||
  (key === 'Enter' && !writesLines(target)) ||
  ((ctrlKey || metaKey) && key.toLowerCase() === 'r');

/** A key that is held sends its press again and again. What confirms, closes or fetches does so once. */
export const startHeldKeyGuard = () =>
  addEventListener(
    'keydown',
    press => {
      if (!press.repeat || !actsOnce(press)) return;
      press.preventDefault();
      press.stopImmediatePropagation();
    },
    true,
  );
