import type { KnowledgeDocument, KnowledgeRelation } from '@morvela/contract/knowledgebase';
import { baseApi, path } from '../requests/baseApi.ts';

const AGENTIC = '/agentic/api/knowledge-base';

/** The knowledge base sends its records as they are, without the usual envelope. */
const knowledgeBaseApi = baseApi.injectEndpoints({
  endpoints: build => ({
    getKnowledgeDocument: build.query<KnowledgeDocument, string>({
      query: id => `${AGENTIC}${path`/documents/${id}`}`,
    }),
    getKnowledgeRelatedDocuments: build.query<KnowledgeRelation[], string>({
      query: id => `${AGENTIC}${path`/documents/${id}/related`}`,
    }),
  }),
});

export const { useGetKnowledgeDocumentQuery, useGetKnowledgeRelatedDocumentsQuery } = knowledgeBaseApi;
