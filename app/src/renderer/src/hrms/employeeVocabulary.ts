import type { EmploymentStatus, EmploymentType, WorkType } from '@morvela/contract/employees';
import type { StatusTone } from '@morvela/ui';

export const EMPLOYMENT_STATUS_LABELS: Record<EmploymentStatus, string> = {
  ACTIVE: 'Active',
  INACTIVE: 'Inactive',
  ON_NOTICE_PERIOD: 'On notice period',
  SUSPENDED: 'Suspended',
  RESIGNED: 'Resigned',
  TERMINATED: 'Terminated',
  ARCHIVED: 'Archived',
};

export const EMPLOYMENT_STATUS_INTENT: Record<EmploymentStatus, StatusTone> = {
  ACTIVE: 'success',
  INACTIVE: 'neutral',
  ON_NOTICE_PERIOD: 'warning',
  SUSPENDED: 'danger',
  RESIGNED: 'neutral',
  TERMINATED: 'danger',
  ARCHIVED: 'neutral',
};

export const EMPLOYMENT_TYPE_LABELS: Record<EmploymentType, string> = {
  FULL_TIME: 'Full time',
  PART_TIME: 'Part time',
  CONTRACT: 'Contract',
  INTERN: 'Intern',
  CONSULTANT: 'Consultant',
};

export const WORK_TYPE_LABELS: Record<WorkType, string> = {
  OFFICE: 'Office',
  REMOTE: 'Remote',
  HYBRID: 'Hybrid',
  FIELD: 'Field',
};
