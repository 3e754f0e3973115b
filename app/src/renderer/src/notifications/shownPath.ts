let shownPath: string | null = null;

/** What is on screen besides what the address says, as a link would name it. */
export const setShownPath = (path: string | null) => {
  shownPath = path;
};

/** Whether the person has this very screen before them. */
export const isOnScreen = (route: string | null) =>
  route !== null && (route === shownPath || route.split('#')[0] === window.location.hash.slice(1));
