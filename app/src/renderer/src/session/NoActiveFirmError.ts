import type { AuthUser } from './authSlice.ts';

export class NoActiveFirmError extends Error {
  override name = 'NoActiveFirmError';

  constructor() {
    super('This account is not linked to an active firm in Morvela. Ask your firm administrator for access.');
  }
}

export const assertHasActiveFirm = (user: AuthUser) => {
  if (!user.activeFirmId) throw new NoActiveFirmError();
};
