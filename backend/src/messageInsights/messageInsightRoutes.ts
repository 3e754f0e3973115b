import { byMessageId, penaltyBody, triageDecisionsBody } from '@morvela/contract/inbox';
import { todayInIndia } from '../firms/today.ts';
import type { App } from '../http/app.ts';
import { findTriageDecisions } from '../inbox/triageDecisions.ts';
import { CHANNEL_RIGHTS } from '../inbox/unreadInbox.ts';
import { insightsByRules, penaltyByRules, summaryByRules } from './insightsByRules.ts';
import { readMessage } from './readMessage.ts';

export const messageInsightRoutes = (app: App) => {
  const config = { right: Object.values(CHANNEL_RIGHTS) };
  const ofMessage = { config, schema: { params: byMessageId } };

  app.post(
    '/inbox/triage-decisions',
    { config, schema: { body: triageDecisionsBody } },
    async ({ member, body }) => ({ data: await findTriageDecisions(member, body.messageIds) }),
  );
  app.get('/inbox/messages/:id/summary', ofMessage, async ({ member, params }) => ({
    data: { summary: summaryByRules(await readMessage(member, params.id)) },
  }));
  app.get('/inbox/messages/:id/insights', ofMessage, async ({ member, params }) => ({
    data: insightsByRules(await readMessage(member, params.id), todayInIndia()),
  }));
  app.post(
    '/inbox/messages/:id/penalty',
    { config, schema: { params: byMessageId, body: penaltyBody } },
    async ({ member, params, body }) => {
      await readMessage(member, params.id);
      return { data: { penalty: penaltyByRules(body.matter) } };
    },
  );
};
