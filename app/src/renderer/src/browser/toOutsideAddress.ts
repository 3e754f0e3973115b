const OUTSIDE_SCHEMES = new Set(['http:', 'https:', 'mailto:']);

/** Links in a text that others wrote lead out of the application or nowhere. */
export const toOutsideAddress = (url: string) =>
  OUTSIDE_SCHEMES.has(URL.parse(url)?.protocol ?? '') ? url : '';
