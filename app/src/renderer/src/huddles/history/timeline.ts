import type { ChatMessage } from '@morvela/contract/chat';
import type { HuddleHistoryItem } from '@morvela/contract/huddles';
import type { CallTimeline } from '../../chat/conversationCalls.ts';

/** The index of the first time that is later than `value`; the list's length when none is. */
export const firstAfter = (sortedTimes: readonly number[], value: number) => {
  let [low, high] = [0, sortedTimes.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sortedTimes[middle] ?? 0) > value) high = middle;
    else low = middle + 1;
  }
  return low;
};

/** Each call stands where it ended among the messages, which come with the oldest first. */
export const buildTimeline = (
  calls: readonly HuddleHistoryItem[],
  messages: readonly ChatMessage[],
): CallTimeline => {
  const before = new Map<string, HuddleHistoryItem[]>();
  const trailing: HuddleHistoryItem[] = [];
  const times = messages.map(({ createdAt }) => Date.parse(createdAt));
  const [oldest = -Infinity] = times;
  for (const call of calls.toSorted((one, other) => (one.endedAt < other.endedAt ? -1 : 1))) {
    const endedAt = Date.parse(call.endedAt);
    // It comes with the older messages.
    if (endedAt < oldest) continue;
    const next = messages[firstAfter(times, endedAt)];
    if (!next) trailing.push(call);
    else before.set(next.id, [...(before.get(next.id) ?? []), call]);
  }
  return { before, trailing };
};

/** Each call once, as the first list that has it tells of it. */
export const mergePages = (...pages: (readonly HuddleHistoryItem[])[]) => {
  const byId = new Map<string, HuddleHistoryItem>();
  for (const call of pages.flat()) if (!byId.has(call.id)) byId.set(call.id, call);
  return [...byId.values()];
};
