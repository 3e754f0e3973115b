import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Asks a field, before the form around it is sent, whether it is ready. If not, the form stays. */
export const useBeforeSending = (field: RefObject<HTMLElement | null>, isReady: () => boolean) => {
  const check = useEffectEvent((event: SubmitEvent) => {
    if (isReady()) return;
    event.preventDefault();
    event.stopPropagation();
  });
  useEffect(() => {
    const form = field.current?.closest('form');
    const listen = (event: SubmitEvent) => check(event);
    form?.addEventListener('submit', listen, true);
    return () => form?.removeEventListener('submit', listen, true);
  }, [field]);
};
