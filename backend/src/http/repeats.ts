import { createHash } from 'node:crypto';
import type { Member } from './member.ts';

const REMEMBERED_MS = 5000;

/**
 * For requests that make something new: two quick clicks send two of them, and the second gets the answer of the first.
 * Only the same person with the same content counts as a repeat, and only for a few seconds.
 */
export const onceForRepeats = <Body, Result>(make: (member: Member, body: Body) => Promise<Result>) => {
  const recent = new Map<string, Promise<Result>>();
  return (member: Member, body: Body) => {
    const content = JSON.stringify([member.firmId, member.userId, body]);
    const key = createHash('sha256').update(content).digest('base64');
    const earlier = recent.get(key);
    if (earlier) return earlier;
    const making = make(member, body);
    recent.set(key, making);
    const forget = () => recent.delete(key);
    making.then(() => setTimeout(forget, REMEMBERED_MS).unref(), forget);
    return making;
  };
};
