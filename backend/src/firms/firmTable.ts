import { pgTable, text, timestamp, uuid } from 'drizzle-orm/pg-core';

export const firms = pgTable('firms', {
  id: uuid().primaryKey().defaultRandom(),
  name: text().notNull(),
  status: text({ enum: ['OWNER_IDENTITY_PENDING', 'FIRM_IDENTITY_PENDING', 'ADDRESS_PENDING', 'ACTIVE'] })
    .notNull()
    .default('OWNER_IDENTITY_PENDING'),
  access: text({ enum: ['ACTIVE', 'SUSPENDED', 'REMOVED'] })
    .notNull()
    .default('ACTIVE'),
  createdAt: timestamp('created_at', { withTimezone: true }).notNull().defaultNow(),
});
