import { byId } from '@morvela/contract/query';
import type { App } from '../http/app.ts';
import { getKnowledgeDocument, listRelatedDocuments } from './knowledgeDocuments.ts';

/** These answer without the envelope that all others have. The dashboard shows single documents, too. */
export const knowledgeRoutes = (app: App) => {
  const reading = {
    config: { right: ['knowledgebase:view', 'dashboard:view'] },
    schema: { params: byId },
  } as const;
  app.get('/agentic/api/knowledge-base/documents/:id', reading, ({ member, params }) =>
    getKnowledgeDocument(member, params.id),
  );
  app.get('/agentic/api/knowledge-base/documents/:id/related', reading, ({ member, params }) =>
    listRelatedDocuments(member, params.id),
  );
};
