import { querySystem } from '../database/database.ts';
import type { App } from './app.ts';

let isLeaving = false;

/** From now on, load balancers are told to send people elsewhere. */
export const announceLeaving = () => {
  isLeaving = true;
};

/** Lets a launcher see that the port is ours, and a load balancer whether this process can serve. */
export const healthRoutes = (app: App) => {
  isLeaving = false;
  app.get('/health', { config: { right: 'public' } }, async (_request, reply) => {
    const canServe = !isLeaving && (await isDatabaseThere());
    return reply.code(canServe ? 200 : 503).send({ data: { name: 'morvela' } });
  });
};

const isDatabaseThere = () =>
  querySystem('health', 'select 1', []).then(
    () => true,
    () => false,
  );
