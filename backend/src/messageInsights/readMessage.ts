import { todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { readMessageText } from '../inbox/openMessage.ts';
import type { ReadMessage } from './insightsByRules.ts';

/** Enough to know what a message is about. */
const MOST_READ = 20_000;

export const readMessage = async (member: Member, id: string): Promise<ReadMessage> => {
  const { message, text } = await readMessageText(member, id);
  return {
    id,
    subject: message.subject ?? '',
    text: text.slice(0, MOST_READ),
    sender: message.sender,
    senderAddress: message.senderAddress,
    sentDay: todayInIndia(message.sentAt),
  };
};
