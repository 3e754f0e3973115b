import { effectiveRatesQuery } from '@morvela/contract/rates';
import type { App } from '../http/app.ts';
import { listEffectiveRates } from './effectiveRates.ts';

export const rateRoutes = (app: App) => {
  app.get(
    '/rate-cards/effective',
    {
      // Whoever creates a task chooses what it is billed as.
      config: { right: ['tasks:create', 'tasks:update', 'finances:view', 'settings:view'] },
      schema: { querystring: effectiveRatesQuery },
    },
    async ({ member, query }) => ({ data: await listEffectiveRates(member, query.clientId) }),
  );
};
