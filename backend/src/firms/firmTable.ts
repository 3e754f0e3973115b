import { LEGAL_CONSTITUTIONS } from '@morvela/contract/firm';
import { boolean, integer, pgTable, text, uuid } from 'drizzle-orm/pg-core';
import { instant } from '../database/columnTypes.ts';

export const firms = pgTable('firms', {
  id: uuid().primaryKey().defaultRandom(),
  name: text().notNull(),
  status: text({ enum: ['OWNER_IDENTITY_PENDING', 'FIRM_IDENTITY_PENDING', 'ADDRESS_PENDING', 'ACTIVE'] })
    .notNull()
    .default('OWNER_IDENTITY_PENDING'),
  access: text({ enum: ['ACTIVE', 'SUSPENDED', 'REMOVED'] })
    .notNull()
    .default('ACTIVE'),
  /** Only looks around: nothing of it reaches the outside. */
  isDemo: boolean('is_demo').notNull().default(false),
  /** Which column of the recommended scale of fees counts here. It follows from the address. */
  cityClass: text('city_class', { enum: ['A', 'B', 'C'] })
    .notNull()
    .default('A'),
  createdAt: instant('created_at').notNull().defaultNow(),
  ownerFullName: text('owner_full_name'),
  emailId: text('email_id'),
  mobileNumber: text('mobile_number'),
  /** Codes of the firm's areas of expertise. */
  categories: text().array().notNull().default([]),
  firmPan: text('firm_pan'),
  gstin: text(),
  icaiFirmRegNo: text('icai_firm_reg_no'),
  legalConstitution: text('legal_constitution', { enum: LEGAL_CONSTITUTIONS }),
  yearEstablished: integer('year_established'),
  /** Lines, separated by line feeds. */
  officeAddress: text('office_address'),
  city: text(),
  state: text(),
  pinCode: text('pin_code'),
  partnershipDeedKey: uuid('partnership_deed_key'),
  certificateOfPracticeKey: uuid('certificate_of_practice_key'),
  businessRegistrationKey: uuid('business_registration_key'),
  addressProofKey: uuid('address_proof_key'),
});

export type Firm = typeof firms.$inferSelect;
