import { huddleHistoryQuery, huddleSettingsBody } from '@morvela/contract/huddles';
import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { changeHuddleSettings, getHuddleSettings } from './huddleSettings.ts';
import {
  declineHuddle,
  findRingingHuddles,
  findRunningHuddle,
  leaveHuddle,
  listHuddleHistory,
} from './huddles.ts';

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
    '/huddles/:id/leave',
    { config: { right: 'member' }, schema: { params: byId } },
    async ({ member, params }) => {
      await leaveHuddle(member, params.id);
      return { data: null };
    },
  );

  app.post(
    '/huddles/:id/decline',
    { config: { right: 'member' }, schema: { params: byId } },
    async ({ member, params }) => {
      await declineHuddle(member, params.id);
      return { data: null };
    },
  );
};
