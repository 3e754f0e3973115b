/** The control, its row and what stands around them: the first that is still there is where the keyboard goes on. */
const placesOf = (control: Element) => {
  const row = control.closest('tr, li');
  return [control, row, row?.nextElementSibling, row?.previousElementSibling, control.parentElement];
};

const canGoOn = (place: Element | null | undefined) =>
  place instanceof HTMLElement && place.isConnected && !place.matches(':disabled');

const isDialogOpen = () =>
  [...document.querySelectorAll('[aria-modal="true"]')].some(dialog => dialog.checkVisibility());

/**
 * A row that is deleted takes its button along, and the question whether to delete it has nowhere to give the keyboard
 * back to. Tab then goes on from that place, and not from the page's top.
 */
export const startKeyboardPlace = (screens: HTMLElement) => {
  let places: ReturnType<typeof placesOf> = [];
  const forget = () => (places = []);
  screens.addEventListener('focusin', ({ target }) => (places = placesOf(target as Element)));
  addEventListener('pointerdown', forget, true);
  addEventListener(
    'keydown',
    press => {
      if (press.key !== 'Tab') return;
      if (document.activeElement !== document.body) {
        // Whoever leaves the last control by this key is to come to the first one.
        if (screens.contains(document.activeElement)) forget();
        return;
      }
      const place = isDialogOpen() ? undefined : (places.find(canGoOn) as HTMLElement | undefined);
      forget();
      if (!place) return;
      const isPlain = place.tabIndex < 0 && !place.hasAttribute('tabindex');
      // The browser goes on from what had the focus last, even if that can't keep it.
      if (isPlain) place.tabIndex = -1;
      place.focus({ preventScroll: isPlain });
      if (isPlain) place.removeAttribute('tabindex');
      else if (document.activeElement === place) press.preventDefault();
    },
    true,
  );
};
