import { pageQuery } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { listLegalUpdates } from '../knowledgebase/knowledgeDocuments.ts';
import { getDashboardStats } from './dashboardStats.ts';
import { listPenalties } from './penalties.ts';

/** What the figures cover and which of them are there, the rules decide by the person. */
export const dashboardRoutes = (app: App) => {
  const seeing = { right: 'dashboard:view' } as const;
  app.get('/firms/dashboard/stats', { config: seeing }, async ({ member }) => ({
    data: await getDashboardStats(member),
  }));
  app.get(
    '/firms/dashboard/penalty-breakdown',
    {
      config: { right: 'dashboard:finance:view', screen: 'dashboard:view' },
      schema: { querystring: pageQuery() },
    },
    ({ member, query }) => listPenalties(member, query),
  );
  app.get(
    '/firms/dashboard/notifications',
    { config: seeing, schema: { querystring: pageQuery(10) } },
    ({ member, query }) => listLegalUpdates(member, query),
  );
};
