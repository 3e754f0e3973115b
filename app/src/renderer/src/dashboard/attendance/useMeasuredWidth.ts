import { useCallback, useState } from 'react';

/** The width of the element that the first value is attached to as its `ref`; 0 until it is measured. */
export const useMeasuredWidth = () => {
  const [width, setWidth] = useState(0);
  const attach = useCallback((element: HTMLElement | null) => {
    if (!element) return undefined;
    const measure = () => {
      const measured = element.clientWidth;
      setWidth(current => (measured > 0 && Math.abs(measured - current) >= 1 ? measured : current));
    };
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return [attach, width] as const;
};
