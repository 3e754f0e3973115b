import { useState } from 'react';
import { useLocation } from 'react-router';

/**
 * What was picked last, by hand or by a link, which names it in its state or its address. A later link counts for more
 * than what was picked before it.
 */
export const useLinkedChoice = (name: 'tab' | 'section') => {
  const { state, search, key } = useLocation();
  const inState = (state as Record<string, unknown> | null)?.[name];
  const linked = typeof inState === 'string' && inState ? inState : new URLSearchParams(search).get(name);
  // Addresses that were typed by hand all have the same key.
  const link = linked && `${key} ${linked}`;
  const [choice, setChoice] = useState({ value: linked, link });
  if (choice.link !== link) setChoice({ value: linked, link });
  return [choice.value, (value: string) => setChoice({ value, link })] as const;
};
