import { useCallback, useEffect, useRef, useState } from 'react';
import { useLocation, useNavigate, useNavigationType } from 'react-router';
import { mayLeave } from '../forms/leaving.ts';
import { followMove, startTrack } from './historyTrack.ts';

/**
 * The router numbers the entries that it makes. A link that sets the address itself leaves an entry without
 * a number; it gets one here, since the router counts on from the entry it stands on.
 */
const numberEntry = (previous: number | null) => {
  const entry = window.history.state as { idx?: number } | null;
  if (entry?.idx != null) return { index: entry.idx, isNew: false };
  if (previous === null) return { index: null, isNew: false };
  window.history.replaceState({ ...entry, idx: previous + 1 }, '');
  return { index: previous + 1, isNew: true };
};

const CONTROLS_WITHOUT_TEXT = new Set(['button', 'checkbox', 'radio', 'submit', 'reset', 'image', 'file']);

const takesText = (target: EventTarget | null) => {
  if (target instanceof HTMLInputElement) return !CONTROLS_WITHOUT_TEXT.has(target.type);
  return (
    target instanceof HTMLTextAreaElement ||
    target instanceof HTMLSelectElement ||
    (target instanceof HTMLElement && target.isContentEditable)
  );
};

const historyShortcut = ({ key, metaKey, altKey, shiftKey }: KeyboardEvent) => {
  if (shiftKey) return null;
  if ((metaKey && key === '[') || (altKey && key === 'ArrowLeft')) return 'back';
  if ((metaKey && key === ']') || (altKey && key === 'ArrowRight')) return 'forward';
  return null;
};

export const useHistoryNavigation = () => {
  const location = useLocation();
  const kind = useNavigationType();
  const navigate = useNavigate();
  const [track, setTrack] = useState(() => startTrack(location.key));
  const lastIndex = useRef<number | null>(null);

  useEffect(() => {
    const { index, isNew } = numberEntry(lastIndex.current);
    lastIndex.current = index;
    setTrack(before => followMove(before, { kind: isNew ? 'PUSH' : kind, key: location.key, index }));
  }, [location, kind]);

  const { canGoBack, canGoForward } = track;
  const goBack = useCallback(() => {
    if (canGoBack) void mayLeave().then(isFree => isFree && navigate(-1));
  }, [canGoBack, navigate]);
  const goForward = useCallback(() => {
    if (canGoForward) void mayLeave().then(isFree => isFree && navigate(1));
  }, [canGoForward, navigate]);

  useEffect(() => {
    const followShortcut = (press: KeyboardEvent) => {
      const direction = historyShortcut(press);
      if (!direction || takesText(press.target)) return;
      if (!(direction === 'back' ? canGoBack : canGoForward)) return;
      press.preventDefault();
      (direction === 'back' ? goBack : goForward)();
    };
    window.addEventListener('keydown', followShortcut);
    return () => window.removeEventListener('keydown', followShortcut);
  }, [canGoBack, canGoForward, goBack, goForward]);

  return { canGoBack, canGoForward, goBack, goForward };
};
