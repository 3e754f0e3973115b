import { createHash } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import { seal, unseal } from '../secrets/sealedText.ts';
import { sharedState } from '../shared/sharedState.ts';
import type { Member } from './member.ts';

const REMEMBERED_MS = 30_000;
const LOOK_AGAIN_MS = 50;

/**
 * For requests that make something new: two quick clicks send two of them, and so does another try after a lost answer.
 * The second gets the answer of the first, whichever process it reaches. Only the same person with the same content
 * counts as a repeat, and only for a while. Each kind of request has a name of its own.
 */
export const onceForRepeats =
  <Body, Result>(name: string, make: (member: Member, body: Body) => Promise<Result>) =>
  async (member: Member, body: Body): Promise<Result> => {
    const content = JSON.stringify([name, member.firmId, member.userId, body]);
    const key = createHash('sha256').update(content).digest('base64url');
    const [turnKey, answerKey] = [`turn:${key}`, `answer:${key}`];
    for (;;) {
      const known = await sharedState.take(answerKey);
      if (known) {
        await sharedState.keep(answerKey, known, REMEMBERED_MS);
        return JSON.parse((await unseal(known)) ?? 'null') as Result;
      }
      if ((await sharedState.count(turnKey, 1, REMEMBERED_MS)) === 1) break;
      await sleep(LOOK_AGAIN_MS);
    }
    try {
      const result = await make(member, body);
      // It outlasts the turn, so nobody finds neither. What is answered once may be a password.
      await sharedState.keep(answerKey, await seal(JSON.stringify(result)), REMEMBERED_MS);
      return result;
    } catch (error) {
      await sharedState.take(turnKey);
      throw error;
    }
  };
