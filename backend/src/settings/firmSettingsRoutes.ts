import { updateFirmSettingsBody } from '@morvela/contract/firmSettings';
import type { App } from '../http/app.ts';
import { getFirmSettings, saveFirmSettings } from './firmSettings.ts';

export const firmSettingsRoutes = (app: App) => {
  // Whoever sees what a task earns or writes an invoice needs the rate and the payment terms.
  const reading = { right: ['settings:view', 'finances:view', 'invoices:create'] } as const;
  app.get('/settings', { config: reading }, async ({ member }) => ({
    data: await getFirmSettings(member),
  }));
  app.put(
    '/settings',
    {
      config: { right: 'settings:update', screen: 'settings:view' },
      schema: { body: updateFirmSettingsBody },
    },
    async ({ member, body }) => ({ data: await saveFirmSettings(member, body) }),
  );
};
