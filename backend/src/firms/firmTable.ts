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
  /** Which column of the recommended scale of fees counts here. It follows from the address. */
  cityClass: text('city_class', { enum: ['A', 'B', 'C'] })
    .notNull()
    .default('A'),
  createdAt: timestamp('created_at', { withTimezone: true }).notNull().defaultNow(),
});
