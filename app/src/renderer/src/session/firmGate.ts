import type { FirmStatus } from '@morvela/contract/auth';
import { useAppSelector } from '../store/storeHooks.ts';

/** The statuses of a firm whose set-up is still open, each with its step. */
export const STATUS_TO_STEP: Partial<Record<FirmStatus, 'owner' | 'firm' | 'address'>> = {
  OWNER_IDENTITY_PENDING: 'owner',
  FIRM_IDENTITY_PENDING: 'firm',
  ADDRESS_PENDING: 'address',
};

const needsPasswordChange = (firmStatus: FirmStatus | null, isPasswordChangeRequired?: boolean) =>
  Boolean(isPasswordChangeRequired) || firmStatus === 'PENDING_PASSWORD_CHANGE';

const isKycPending = (firmStatus: FirmStatus | null) => firmStatus !== null && firmStatus in STATUS_TO_STEP;

/** What still stands between a signed-in person and the application. */
export const useFirmGate = () => {
  const { firmStatus, firmStatusResolved, user } = useAppSelector(state => state.auth);
  return {
    resolving: !firmStatusResolved,
    passwordChange: needsPasswordChange(firmStatus, user?.isPasswordChangeRequired),
    kyc: isKycPending(firmStatus),
  };
};
