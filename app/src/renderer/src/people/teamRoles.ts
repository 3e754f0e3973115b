import type { Role } from '@morvela/contract/users';

const ROLE_LABELS = new Map([
  ['PARTNER', 'Partner'],
  ['SENIOR_CA', 'Senior CA'],
  ['JUNIOR_CA', 'Junior CA'],
  ['STAFF', 'Staff'],
]);

/** A role's name, whether it is written as a name or as a code. */
export const roleLabel = (name: string) => ROLE_LABELS.get(name) ?? name;

/** Clients sign in too, but belong to no team. */
export const teamRoles = (roles: readonly Role[] = []) =>
  roles.filter(({ name }) => name.toUpperCase() !== 'CLIENT');
