import { useCallback, useRef } from 'react';

/** Whether the person still sees this place, for answers that take their time. Goes well with `useFailure`. */
export const useIsShown = <Place extends HTMLElement>() => {
  const place = useRef<Place>(null);
  const isShown = useCallback(() => place.current !== null && !place.current.closest('[hidden]'), []);
  return { place, isShown };
};
