import type { ClientDetails } from '@morvela/contract/clients';
import { sql } from 'drizzle-orm';
import { clients } from './clientTable.ts';

/** The stored values with these in their place. Captions that are not named keep what they hold, for each portal. */
export const mergedProfiles = (profiles: NonNullable<ClientDetails['portalProfiles']>) =>
  Object.entries(profiles).reduce(
    (merged, [portal, values]) =>
      sql`jsonb_set(${merged}, array[${portal}], coalesce(${clients.portalProfiles} -> ${portal}, '{}') || ${JSON.stringify(values)}::jsonb)`,
    sql`${clients.portalProfiles}`,
  );
