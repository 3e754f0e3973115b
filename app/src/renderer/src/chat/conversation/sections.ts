import type { ChatMessage } from '@morvela/contract/chat';
import { useMemo, useState } from 'react';

const GROUP_GAP_MS = 5 * 60_000;
const SECTION_LENGTH = 50;

export const isSameDay = (one: ChatMessage, other: ChatMessage) =>
  new Date(one.createdAt).toDateString() === new Date(other.createdAt).toDateString();

/** Written in one go: they look like one text, and have one time. */
export const belongTogether = (one: ChatMessage, next: ChatMessage | undefined) =>
  next !== undefined &&
  one.senderId === next.senderId &&
  Date.parse(next.createdAt) - Date.parse(one.createdAt) < GROUP_GAP_MS &&
  isSameDay(one, next);

/** Some messages in a row, with their neighbours. */
export type Section = { key: number; messages: ChatMessage[]; before?: ChatMessage; after?: ChatMessage };

/**
 * Cuts a conversation into sections that keep their messages while it grows at both ends: only the outermost ones are drawn
 * anew.
 */
export const useSections = (messages: ChatMessage[]) => {
  const [firstId, setFirstId] = useState<string>();
  const newestId = messages.at(-1)?.id;
  const counted = messages.findIndex(({ id }) => id === firstId);
  // They are counted from the message that was the newest at the beginning.
  if (counted === -1 && newestId !== firstId) setFirstId(newestId);
  return useMemo(() => {
    const sections: Section[] = [];
    messages.forEach((message, index) => {
      const key = Math.floor((index - counted) / SECTION_LENGTH);
      const section = sections.at(-1);
      if (section?.key === key) section.messages.push(message);
      else {
        if (section) section.after = message;
        sections.push({ key, messages: [message], before: messages[index - 1] });
      }
    });
    return sections;
  }, [messages, counted]);
};

export const areSameSections = (one: Section, other: Section) =>
  one.before === other.before &&
  one.after === other.after &&
  one.messages.length === other.messages.length &&
  one.messages.every((message, index) => message === other.messages[index]);
