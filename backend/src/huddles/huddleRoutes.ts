import {
  huddleHistoryQuery,
  huddleSettingsBody,
  joinHuddleBody,
  speechReportBody,
  startHuddleBody,
} from '@morvela/contract/huddles';
import { byId } from '@morvela/contract/query';
import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import type { App } from '../http/app.ts';
import { registerJobs } from '../jobs/jobs.ts';
import { canRecord } from './callRooms.ts';
import { checkCallToken, closeCallDoor } from './callDoor.ts';
import { changeHuddleSettings, getHuddleSettings } from './huddleSettings.ts';
import {
  declineHuddle,
  endHuddleForAll,
  findRingingHuddles,
  findRunningHuddle,
  leaveHuddle,
  listHuddleHistory,
  ringOutHuddle,
} from './huddles.ts';
import { callsWithoutAccess, findCallersLostBefore, lostCallers } from './lostCallers.ts';
import { listRecordings, saveRecording } from './recordings.ts';
import { recordSpeech } from './recordSpeech.ts';
import { joinHuddle, startHuddle } from './startHuddle.ts';
import { forgetOldTapes } from './tapes.ts';

const tokenQuery = z.object({ access_token: exactText(4000).default('') });

export const huddleRoutes = (app: App) => {
  app.get(
    '/huddles/settings',
    { config: { right: ['inbox:huddle:use', 'inbox:huddle:settings'] } },
    async ({ member }) => ({ data: await getHuddleSettings(member) }),
  );

  app.put(
    '/huddles/settings',
    {
      config: { right: 'inbox:huddle:settings', screen: 'settings:view' },
      schema: { body: huddleSettingsBody },
    },
    async ({ member, body }) => ({ data: await changeHuddleSettings(member, body) }),
  );

  app.get('/huddles/ringing', { config: { right: 'member' } }, async ({ member }) => ({
    data: await findRingingHuddles(member),
  }));

  app.get('/huddles/recording-availability', { config: { right: 'inbox:huddle:use' } }, async () => ({
    data: { isAvailable: canRecord() },
  }));

  app.get(
    '/huddles/thread/:id',
    { config: { right: 'inbox:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await findRunningHuddle(member, params.id) }),
  );

  app.get(
    '/huddles/thread/:id/history',
    { config: { right: 'inbox:view' }, schema: { params: byId, querystring: huddleHistoryQuery } },
    async ({ member, params, query }) => ({ data: await listHuddleHistory(member, params.id, query.before) }),
  );

  app.post(
    '/huddles',
    { config: { right: 'inbox:huddle:use', screen: 'inbox:view' }, schema: { body: startHuddleBody } },
    async ({ member, body }) => ({ data: await startHuddle(member, body) }),
  );

  app.post(
    '/huddles/:id/join',
    { config: { right: 'inbox:huddle:use' }, schema: { params: byId, body: joinHuddleBody } },
    async ({ member, params, body }) => ({
      data: await joinHuddle(member, params.id, body.acknowledgeRecording),
    }),
  );

  app.get(
    '/huddles/:id/recording',
    { config: { right: 'inbox:huddle:use', screen: 'inbox:view' }, schema: { params: byId } },
    async ({ member, params }) => ({ data: await listRecordings(member, params.id) }),
  );

  app.post(
    '/huddles/:id/speech',
    { config: { right: 'member' }, schema: { params: byId, body: speechReportBody } },
    async ({ member, params, body }) => {
      await recordSpeech(member, params.id, body);
      return { data: null };
    },
  );

  // Without a right of their own: who has just lost theirs can still end their call.
  const endings = {
    leave: leaveHuddle,
    decline: declineHuddle,
    'ring-out': ringOutHuddle,
    end: endHuddleForAll,
  };
  for (const [name, end] of Object.entries(endings))
    app.post(
      `/huddles/:id/${name}`,
      { config: { right: 'member' }, schema: { params: byId } },
      async ({ member, params }) => {
        await end(member, params.id);
        return { data: null };
      },
    );

  // A refused socket tells a window nothing, so it asks here for the reason.
  app.get(
    '/huddles/rtc/v1/validate',
    { config: { right: 'public' }, schema: { querystring: tokenQuery } },
    async ({ query }) => {
      await checkCallToken(query.access_token);
      return { data: null };
    },
  );

  app.addHook('onListen', async () => findCallersLostBefore());
  app.addHook('preClose', closeCallDoor);
  registerJobs(lostCallers, callsWithoutAccess, saveRecording, forgetOldTapes);
};
