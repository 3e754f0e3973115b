import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

/** The firms that take part. */
export const circleFirms = pgTable('circle_firms', {
  firmId: uuid('firm_id').primaryKey(),
  enrolledAt: instant('enrolled_at').notNull().defaultNow(),
});

export const circleMembers = pgTable('circle_members', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  hasAccess: boolean('has_access').notNull().default(true),
  status: text({ enum: ['ACTIVE', 'RESTRICTED', 'REMOVED'] })
    .notNull()
    .default('ACTIVE'),
  statusReason: text('status_reason'),
  headline: text(),
  about: text(),
  skills: text().array().notNull().default([]),
  yearsExperience: integer('years_experience'),
  availability: text({ enum: ['AVAILABLE', 'LIMITED', 'UNAVAILABLE'] })
    .notNull()
    .default('AVAILABLE'),
  location: text(),
  isPublished: boolean('is_published').notNull().default(false),
  verificationStatus: text('verification_status', { enum: ['NONE', 'PENDING', 'VERIFIED', 'REJECTED'] })
    .notNull()
    .default('NONE'),
  registrationNo: text('registration_no'),
  verificationRequestedAt: instant('verification_requested_at'),
  verificationDecidedAt: instant('verification_decided_at'),
  verificationReason: text('verification_reason'),
});

export const circleAccessRequests = pgTable('circle_access_requests', {
  id: uuid().primaryKey().defaultRandom(),
  firmId: uuid('firm_id').notNull(),
  userId: uuid('user_id').notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
});

/** A conversation of two members. Both of their firms can read it. */
export const circleThreads = pgTable('circle_threads', {
  id: uuid().primaryKey().defaultRandom(),
  starterFirmId: uuid('starter_firm_id').notNull(),
  starterMemberId: uuid('starter_member_id').notNull(),
  otherFirmId: uuid('other_firm_id').notNull(),
  otherMemberId: uuid('other_member_id').notNull(),
});

export const circleMessages = pgTable('circle_messages', {
  id: uuid().primaryKey().defaultRandom(),
  threadId: uuid('thread_id').notNull(),
  /** Null for what the system says by itself. */
  senderMemberId: uuid('sender_member_id'),
  body: text().notNull(),
  createdAt: instant('created_at').notNull().defaultNow(),
});

/** How far a member has read a thread. */
export const circleReads = pgTable('circle_reads', {
  firmId: uuid('firm_id').notNull(),
  memberId: uuid('member_id').notNull(),
  threadId: uuid('thread_id').notNull(),
  readUntil: instant('read_until').notNull(),
});
