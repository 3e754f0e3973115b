import { useCallback, useState } from 'react';

const NONE: ReadonlySet<string> = new Set();

/** The fields that the person has edited or left. */
export const useTouched = () => {
  const [touched, setTouched] = useState(NONE);
  const markTouched = useCallback(
    (key: string) => setTouched(keys => (keys.has(key) ? keys : new Set(keys).add(key))),
    [],
  );
  const reset = useCallback(() => setTouched(NONE), []);
  const isTouched = useCallback((key: string) => touched.has(key), [touched]);
  return { touched, isTouched, markTouched, reset };
};
