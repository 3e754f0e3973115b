import { z } from 'zod';
import { flag, optionalText, pageQuery } from './query.ts';

/** A member of the firm, as lists and pickers of people show them. */
export type FirmUser = {
  userId: string;
  name: string;
  email: string;
  phone?: string;
  /** The name of the member's role; `roleCode` is its code. */
  role: string;
  roleCode?: string;
  /** A smaller rank is more senior. */
  rank?: number;
  /** False only for a deactivated member. */
  isActive?: boolean;
  membershipStatus?: string;
  /** The reporting manager's name and user id. */
  reportsTo?: string;
  reportsToUserId?: string;
  /** Codes of the member's areas of expertise. */
  expertise?: string[];
  assignedClientsCount?: number;
  activeTasksCount?: number;
  /** Workload in percent. */
  utilization?: number;
  createdAt?: string;
  /** Permission keys given to or taken from this member, against their role. */
  grantedPermissions?: string[];
  revokedPermissions?: string[];
};

/** Query of the member list; without `limit` it comes in pages of ten. */
export type UserListParams = {
  limit?: number;
  includePartners?: boolean;
  includeInactive?: boolean;
  userId?: string;
  search?: string;
};

/** Lists for choosing somebody ask for no page; the roster does, and shows everybody, partners too. */
export const userListQuery = pageQuery(10).extend({
  page: z.coerce.number().int().min(1).optional(),
  search: optionalText,
  roleId: z.uuid().optional(),
  userId: z.uuid().optional(),
  includePartners: flag.optional(),
  includeInactive: flag.optional(),
  isActive: flag.optional(),
});
export type UserListQuery = z.infer<typeof userListQuery>;
