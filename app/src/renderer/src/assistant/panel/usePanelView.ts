import { useCallback, useEffect, useState } from 'react';
import { KIRU_TRIGGER_ID } from '../launcher/kiruIds.ts';
import { useKiruFootprint } from '../launcher/useKiruFootprint.ts';

/** How the panel shows itself: small or over the whole frame, with or without the list of chats. */
export const usePanelView = (isOpen: boolean) => {
  const [panel, setPanel] = useState<HTMLElement | null>(null);
  const [isFullScreen, setIsFullScreen] = useState(false);
  if (!isOpen && isFullScreen) setIsFullScreen(false);
  // In the small panel the list takes the conversation's place, in the large one it stands beside it.
  const [isListInPlace, setIsListInPlace] = useState(false);
  const [isListBeside, setIsListBeside] = useState(true);

  useKiruFootprint(panel, isFullScreen);
  useEffect(() => {
    if (!panel) return undefined;
    panel.focus({ preventScroll: true });
    return () => {
      if (document.activeElement === document.body) document.getElementById(KIRU_TRIGGER_ID)?.focus();
    };
  }, [panel]);
  useEffect(() => {
    // What was pressed in the list has gone with it.
    if (!isListInPlace && document.activeElement === document.body) panel?.focus({ preventScroll: true });
  }, [isListInPlace, panel]);

  return {
    setPanel,
    isFullScreen,
    toggleFullScreen: () => setIsFullScreen(!isFullScreen),
    isListWanted: isFullScreen ? isListBeside : isListInPlace,
    toggleList: () => (isFullScreen ? setIsListBeside(!isListBeside) : setIsListInPlace(!isListInPlace)),
    showConversation: useCallback(() => setIsListInPlace(false), []),
  };
};
