/** Whether a text from outside may become the address of a link or a frame. */
export const isSafeHttpUrl = (url: string | null | undefined): url is string => {
  const protocol = URL.parse(url ?? '')?.protocol;
  return protocol === 'http:' || protocol === 'https:';
};
