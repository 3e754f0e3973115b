import { byMessageId, penaltyBody, triageDecisionsBody } from '@morvela/contract/inbox';
import type { App } from '../http/app.ts';
import { findTriageDecisions } from '../inbox/triageDecisions.ts';
import { CHANNEL_RIGHTS } from '../inbox/unreadInbox.ts';
import { penaltyByRules } from './insightsByRules.ts';
import { findInsights, summarize } from './messageInsights.ts';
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
    data: { summary: await summarize(member, params.id) },
  }));
  app.get('/inbox/messages/:id/insights', ofMessage, async ({ member, params }) => ({
    data: await findInsights(member, params.id),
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
