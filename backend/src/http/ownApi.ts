import { AsyncLocalStorage } from 'node:async_hooks';
import type { App } from './app.ts';
import type { Member } from './member.ts';

const asking = new AsyncLocalStorage<Member>();
let ownApp: App | undefined;

export const setOwnApp = (app: App) => (ownApp = app);

/** Reads from one of our own routes as this person. It checks their rights as it does for their screens. */
export const readOwnApi = async (member: Member, path: string) => {
  // Only waiting for it sends the request, so that has to happen in here too.
  const answer = await asking.run(member, async () => await ownApp?.inject(`/api${path}`));
  if (!answer) throw new Error('The routes are not there yet');
  return { status: answer.statusCode, body: answer.json<unknown>() };
};

/** For whom we ask ourselves. A request from outside has nobody, whatever it says. */
export const memberInside = () => asking.getStore();
