const place = () => location.hash.split('?')[0];

/**
 * Many people click twice on what opens a screen. The second click would press whatever the new screen has there,
 * unseen. The frame around the screens stays where it is, and every click on it counts.
 */
export const startDoubleClickGuard = () => {
  let firstPlace = place();
  const check = (event: MouseEvent) => {
    if (event.detail < 2) firstPlace = place();
    else if (place() !== firstPlace && (event.target as Element).closest('main')) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  addEventListener('mousedown', check, true);
  addEventListener('click', check, true);
};
