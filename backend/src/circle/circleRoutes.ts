import { type CircleBill, circleBillsQuery, circleMessagesQuery } from '@morvela/contract/circle';
import { byId } from '@morvela/contract/query';
import { inFirm } from '../database/database.ts';
import type { App } from '../http/app.ts';
import { countUnreadCircleMessages, listCircleMessages } from './circleMessages.ts';
import { countForCircle, findCircleMe } from './circleStanding.ts';

const right = 'hrms:view';

export const circleRoutes = (app: App) => {
  app.get('/circle/me', { config: { right } }, async ({ member }) => ({ data: await findCircleMe(member) }));

  app.get('/circle/counts', { config: { right } }, async ({ member }) => ({
    data: await countForCircle(member),
  }));

  app.get('/circle/threads/unread-count', { config: { right } }, async ({ member }) => ({
    data: { count: await inFirm(member, tx => countUnreadCircleMessages(tx, member)) },
  }));

  app.get(
    '/circle/bills',
    { config: { right: 'finances:view' }, schema: { querystring: circleBillsQuery } },
    // As long as no task can be given to another firm, none sends a bill for one.
    async ({ query: { limit } }) => ({
      data: [] satisfies CircleBill[],
      meta: { total: 0, page: 1, limit, lastPage: 1 },
    }),
  );

  app.get(
    '/circle/threads/:id/messages',
    {
      config: { right, spansFirms: true },
      schema: { params: byId, querystring: circleMessagesQuery },
    },
    async ({ member, params, query }) => listCircleMessages(member, params.id, query),
  );
};
