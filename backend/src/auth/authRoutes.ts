import { changePasswordBody } from '@morvela/contract/auth';
import type { App } from '../http/app.ts';

export const authRoutes = (app: App) => {
  app.post(
    '/auth/change-password',
    { config: { right: 'signed-in' }, schema: { body: changePasswordBody } },
    async ({ person }) => ({ data: { id: person.userId } }),
  );
};
