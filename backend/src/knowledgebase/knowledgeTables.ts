import type { KnowledgeRelation } from '@morvela/contract/knowledgebase';
import { boolean, date, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** Documents of tax law, the same for every firm. */
export const knowledgeDocuments = pgTable('knowledge_documents', {
  id: uuid().primaryKey().defaultRandom(),
  category: text().notNull(),
  title: text().notNull(),
  reference: text(),
  sourceLabel: text('source_label').notNull(),
  publishedDay: date('published_on'),
  effectiveDay: date('effective_on'),
  /** The official source. */
  url: text(),
  aiSummary: text('ai_summary'),
  aiKeyPoints: text('ai_key_points').array(),
  /** In Markdown; null for a document that is only known by its address. */
  content: text(),
  ingestedAt: instant('ingested_at').notNull().defaultNow(),
});

/** The one amends the other, refers to it and so on. */
export const knowledgeRelations = pgTable('knowledge_relations', {
  documentId: uuid('document_id').notNull(),
  relatedId: uuid('related_id').notNull(),
  edgeType: text('edge_type').$type<KnowledgeRelation['edge_type']>().notNull(),
  isVerified: boolean('is_verified').notNull().default(false),
});
