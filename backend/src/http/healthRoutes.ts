import type { App } from './app.ts';

/** Lets a launcher see that the port is ours and that we answer. */
export const healthRoutes = (app: App) => {
  app.get('/health', { config: { right: 'public' } }, async () => ({ data: { name: 'morvela' } }));
};
