import { byId } from '@morvela/contract/query';
import { effectiveRatesQuery, setRateBody } from '@morvela/contract/rates';
import type { App } from '../http/app.ts';
import { findCityClass, listEffectiveRates } from './effectiveRates.ts';
import { clearEffectiveRate, setEffectiveRate } from './setEffectiveRate.ts';

export const rateRoutes = (app: App) => {
  // Prices for a client belong to its page, those of the firm to the settings.
  const pricing = { right: ['finances:view', 'settings:update'] } as const;

  app.get(
    '/rate-cards/effective',
    {
      // Whoever creates a task chooses what it is billed as.
      config: { right: ['tasks:create', 'tasks:update', 'finances:view', 'settings:view'] },
      schema: { querystring: effectiveRatesQuery },
    },
    async ({ member, query }) => ({ data: await listEffectiveRates(member, query.clientId) }),
  );
  app.get('/rate-cards/city-class', { config: { right: 'settings:view' } }, async ({ member }) => ({
    data: await findCityClass(member),
  }));
  app.put(
    '/rate-cards/effective/:id',
    { config: pricing, schema: { params: byId, body: setRateBody } },
    async ({ member, params, body }) => ({ data: await setEffectiveRate(member, params.id, body) }),
  );
  app.delete(
    '/rate-cards/effective/:id',
    { config: pricing, schema: { params: byId, querystring: effectiveRatesQuery } },
    async ({ member, params, query }) => ({
      data: await clearEffectiveRate(member, params.id, query.clientId),
    }),
  );
};
