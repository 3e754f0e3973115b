/** The texts that tell the screens to end a session at once. They are for access that is truly gone. */
export const REVOKED = {
  noUser: 'User not found in database',
  userDeleted: 'User account has been deleted',
  userSuspended: 'User account is suspended',
  deactivated:
    'Your account has been deactivated. You cannot sign in until your firm administrator reactivates your access.',
  notInFirm: 'User does not have access to this firm',
  firmSuspended: 'This firm has been suspended or disabled by administration',
  firmRemoved: 'This firm has been removed, suspended or disabled by administration',
  allFirmsDeactivated: 'All associated firms are deactivated',
} as const;
