import type { EmploymentStatus } from '@morvela/contract/employees';
import type { StatusTone } from '@morvela/ui';

export const EMPLOYMENT_STATUS_INTENT: Record<EmploymentStatus, StatusTone> = {
  ACTIVE: 'success',
  INACTIVE: 'neutral',
  ON_NOTICE_PERIOD: 'warning',
  SUSPENDED: 'danger',
  RESIGNED: 'neutral',
  TERMINATED: 'danger',
  ARCHIVED: 'neutral',
};
