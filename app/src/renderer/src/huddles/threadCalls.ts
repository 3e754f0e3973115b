import type { ConversationCalls } from '../chat/conversationCalls.ts';
import { HuddleButton } from './HuddleButton.tsx';
import { HuddleHistoryEntry } from './history/HuddleHistoryEntry.tsx';
import { useHuddleTimeline } from './history/useHuddleTimeline.ts';

/** What calls add to the conversations of colleagues. */
export const threadCalls: ConversationCalls = {
  CallButton: HuddleButton,
  CallCard: HuddleHistoryEntry,
  useCallTimeline: useHuddleTimeline,
};
