import type { App } from '../http/app.ts';
import { openGateway } from './gateway.ts';
import { issueTicket } from '../realtime/tickets.ts';

export const realtimeRoutes = (app: App) => {
  app.addHook('preClose', async () => closeGateway());
  const closeGateway = openGateway(app.server);

  app.post('/ws/ticket', { config: { right: 'member' } }, async ({ member }) => ({
    data: { ticket: await issueTicket(member) },
  }));
};
