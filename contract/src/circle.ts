import { z } from 'zod';
import type { Invoice } from './invoices.ts';
import { pageQuery } from './query.ts';
import { day, instant } from './texts.ts';

/**
 * `ok` and `restricted` are in; the others see a screen that asks the firm to enrol or the person to request
 * access. Any further value means that the person was removed.
 */
export type CircleGate = 'ok' | 'restricted' | 'enroll' | 'firm_off' | 'no_access' | 'removed';

/** The asking person's standing in the circle of firms. */
export type CircleMe = {
  gate: CircleGate;
  /** Grants access and sees every post of the firm. */
  canManage: boolean;
  firm: { id: string; name: string };
  accessRequest?: { id: string } | null;
  /** Present while the gate is `ok` or `restricted`. */
  member?: CircleOwnProfile;
};

export type CircleOwnProfile = {
  id: string;
  skills: string[];
  /** Why the platform restricted the member. */
  statusReason: string | null;
  headline: string | null;
  about: string | null;
  yearsExperience: number | null;
  availability: 'AVAILABLE' | 'LIMITED' | 'UNAVAILABLE';
  location: string | null;
  isPublished: boolean;
  verification: CircleVerification;
};

export type CircleVerification = {
  status: 'VERIFIED' | 'PENDING' | 'REJECTED' | 'NONE';
  registrationNo: string | null;
  requestedAt: string | null;
  decidedAt: string | null;
  /** Why it was refused. */
  reason: string | null;
};

export type CircleCounts = {
  pendingAccessRequests: number;
  pendingResponses: number;
  unreadMessages: number;
  myCircle: number;
  /** Requirements that the person can respond to. */
  actionableBoard: number;
  openPosts: number;
  activeAssigned: number;
};

export type CircleMessage = {
  id: string;
  threadId: string;
  createdAt: string;
  body: string;
  isSystem: boolean;
  /** Null for a system message; always present. */
  senderId: string | null;
  attachments: CircleMessageAttachment[];
};

export type CircleMessageAttachment = {
  id: string;
  assetId: string;
  url: string;
  fileName: string;
  mimeType: string;
  size: number;
};

/** Older messages than one at hand. `beforeId` tells apart those of the same instant. */
export const circleMessagesQuery = z.object({
  before: instant.optional(),
  beforeId: z.uuid().optional(),
});
export type CircleMessagesQuery = z.infer<typeof circleMessagesQuery>;

/** What a requirement of the circle pays, in rupees. */
export type CircleFee = {
  /** Under "QUOTE" the members name their price. */
  mode: 'FIXED' | 'QUOTE';
  amount: number | null;
  /** Absent counts as "PLUS_GST". */
  basis?: 'PLUS_GST' | 'INCLUSIVE';
  /** Set once a member was assigned. */
  agreed?: number | null;
};

/** What another firm charges for a task that it did for this one. */
export type CircleBill = {
  /** The task, as the circle knows it. Null for a bill that was written without one. */
  requirementId: string | null;
  taskNumber: string | null;
  title: string;
  issuerFirm: { id: string; name: string };
  invoiceNumber: string;
  sentAt: string;
  dueDate: string | null;
  subtotal: number;
  taxAmount: number;
  total: number;
  /** Of the other firm's invoice. */
  status: Invoice['status'];
  /** When this firm said that it has paid. */
  paymentReportedAt: string | null;
};

export const circleBillsQuery = pageQuery().extend({
  status: z.enum(['awaiting', 'paid', 'cancelled']).optional(),
  issuerFirmId: z.uuid().optional(),
  from: day().optional(),
  to: day().optional(),
});
export type CircleBillsQuery = Partial<z.output<typeof circleBillsQuery>>;
