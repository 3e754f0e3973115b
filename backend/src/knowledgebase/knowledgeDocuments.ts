import type { DashboardNotification } from '@morvela/contract/dashboard';
import type { KnowledgeDocument, KnowledgeRelation } from '@morvela/contract/knowledgebase';
import { asc, count, eq, or, sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { notFound } from '../http/refusals.ts';
import { knowledgeDocuments, knowledgeRelations } from './knowledgeTables.ts';

const NEWEST_FIRST = sql`${knowledgeDocuments.publishedDay} desc nulls last, ${knowledgeDocuments.id}`;

/** What has changed in the law, for the dashboard. A document that we do not hold is read at its source. */
export const listLegalUpdates = (member: Member, { page, limit }: { page: number; limit: number }) =>
  inFirm(member, async tx => {
    const [[counted], rows] = await Promise.all([
      tx.select({ total: count() }).from(knowledgeDocuments),
      tx
        .select({
          id: knowledgeDocuments.id,
          title: knowledgeDocuments.title,
          preview: knowledgeDocuments.aiSummary,
          url: sql<
            string | null
          >`case when ${knowledgeDocuments.content} is null then ${knowledgeDocuments.url} end`,
        })
        .from(knowledgeDocuments)
        .orderBy(NEWEST_FIRST)
        .limit(limit)
        .offset((page - 1) * limit),
    ]);
    const total = counted?.total ?? 0;
    return {
      data: rows.map(({ id, title, preview, url }): DashboardNotification => ({
        id,
        title,
        preview: preview ?? undefined,
        url: url ?? undefined,
      })),
      meta: { total, page, limit, hasMore: page * limit < total },
    };
  });

export const getKnowledgeDocument = (member: Member, id: string): Promise<KnowledgeDocument> =>
  inFirm(member, async tx => {
    const [found] = await tx.select().from(knowledgeDocuments).where(eq(knowledgeDocuments.id, id));
    if (!found) throw notFound('Document not found');
    return {
      title: found.title,
      reference: found.reference,
      published_on: found.publishedDay,
      effective_on: found.effectiveDay,
      url: found.url,
      source_label: found.sourceLabel,
      ai_summary: found.aiSummary,
      ai_summary_available: found.aiSummary !== null,
      ai_key_points: found.aiKeyPoints,
      content: found.content,
    };
  });

export const listRelatedDocuments = (member: Member, id: string): Promise<KnowledgeRelation[]> =>
  inFirm(member, async tx => {
    const other = sql`case when ${knowledgeRelations.documentId} = ${id}
      then ${knowledgeRelations.relatedId} else ${knowledgeRelations.documentId} end`;
    const rows = await tx
      .select({ relation: knowledgeRelations, document: knowledgeDocuments })
      .from(knowledgeRelations)
      .innerJoin(knowledgeDocuments, eq(knowledgeDocuments.id, other))
      .where(or(eq(knowledgeRelations.documentId, id), eq(knowledgeRelations.relatedId, id)))
      .orderBy(asc(knowledgeDocuments.title));
    return rows.map(({ relation, document }) => ({
      id: document.id,
      title: document.title,
      source_label: document.sourceLabel,
      published_on: document.publishedDay,
      is_verified: relation.isVerified,
      edge_type: relation.edgeType,
      direction: relation.documentId === id ? 'outgoing' : 'incoming',
    }));
  });
