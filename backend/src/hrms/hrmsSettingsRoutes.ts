import { hrmsSettingsBody } from '@morvela/contract/hrms';
import type { App } from '../http/app.ts';
import { getHrmsSettings, saveHrmsSettings } from './hrmsSettings.ts';

export const hrmsSettingsRoutes = (app: App) => {
  app.get('/hrms/config/settings', { config: { right: 'hrms:view' } }, async ({ member }) => ({
    data: await getHrmsSettings(member),
  }));
  app.put(
    '/hrms/config/settings',
    { config: { right: 'hrms:config:settings', screen: 'hrms:view' }, schema: { body: hrmsSettingsBody } },
    async ({ member, body }) => ({ data: await saveHrmsSettings(member, body) }),
  );
};
