/**
 * Many controls are disabled while what they started is under way, which takes the keyboard from them. They get it back
 * with the outcome, unless the person went on meanwhile.
 */
export const startFocusReturn = () => {
  let left: HTMLElement | undefined;
  const watch = new MutationObserver(() => {
    if (!left || left.matches(':disabled')) return;
    if (document.activeElement === document.body) left.focus({ preventScroll: true });
    forget();
  });
  const forget = () => {
    left = undefined;
    watch.disconnect();
  };
  addEventListener('focusout', ({ target }) => {
    forget();
    if (!(target instanceof HTMLElement) || !target.matches(':disabled')) return;
    left = target;
    watch.observe(document, { subtree: true, attributeFilter: ['disabled'] });
  });
  addEventListener('keydown', forget, true);
  addEventListener('pointerdown', forget, true);
};
