let trying = new AbortController();
let isNewPageNeeded = false;

/** Aborts as soon as another try is worth it, whatever is still being waited for. */
export const nextTry = () => trying.signal;

/** For when the line is back, or a person thinks so: asks anew for all code that has not come. */
export const tryAgainForCode = () => {
  trying.abort();
  trying = new AbortController();
};

/** Some code will never come to this page: after an update, the server has another one. */
export const needNewPage = () => {
  isNewPageNeeded = true;
};
export const needsNewPage = () => isNewPageNeeded;
