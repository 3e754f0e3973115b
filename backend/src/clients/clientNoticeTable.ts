import { NOTICE_SYNC_STATUSES, TAX_PORTALS } from '@morvela/contract/clients';
import { date, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** What a tax portal sent to a client. */
export const clientNotices = pgTable('client_notices', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  clientId: uuid('client_id').notNull(),
  portalType: text('portal_type', { enum: TAX_PORTALS }).notNull(),
  noticeRef: text('notice_ref'),
  noticeType: text('notice_type'),
  subject: text(),
  authority: text(),
  assessmentYear: text('assessment_year'),
  financialYear: text('financial_year'),
  proceedingName: text('proceeding_name'),
  issuedOn: date('issued_on'),
  responseDueOn: date('response_due_on'),
  portalStatus: text('portal_status'),
  pdfUrl: text('pdf_url'),
  documentUrl: text('document_url'),
  originalSourceLink: text('original_source_link'),
  createdAt: instant('created_at').notNull().defaultNow(),
});

/** Visits to the portals for a client's notices. One without an end goes on. */
export const clientNoticeSyncs = pgTable('client_notice_syncs', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  clientId: uuid('client_id').notNull(),
  portalType: text('portal_type', { enum: TAX_PORTALS }).notNull(),
  status: text({ enum: NOTICE_SYNC_STATUSES }),
  message: text(),
  noticesFound: integer('notices_found').notNull().default(0),
  noticesNew: integer('notices_new').notNull().default(0),
  startedAt: instant('started_at').notNull().defaultNow(),
  completedAt: instant('completed_at'),
});
