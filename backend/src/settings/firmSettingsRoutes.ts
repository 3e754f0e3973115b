import { firmSettingsBody } from '@morvela/contract/firmSettings';
import type { App } from '../http/app.ts';
import { getFirmSettings, saveFirmSettings } from './firmSettings.ts';

export const firmSettingsRoutes = (app: App) => {
  // For everybody: whoever prices a task or writes an invoice needs the rate and the payment terms.
  app.get('/settings', { config: { right: 'member' } }, async ({ member }) => ({
    data: await getFirmSettings(member),
  }));
  app.put(
    '/settings',
    { config: { right: 'settings:update' }, schema: { body: firmSettingsBody } },
    async ({ member, body }) => ({ data: await saveFirmSettings(member, body) }),
  );
};
