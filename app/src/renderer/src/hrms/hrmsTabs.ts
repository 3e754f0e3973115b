import { PERMISSIONS, type Permission } from '@morvela/contract/permissions';
import {
  CalendarCheck,
  ChartColumn,
  DoorOpen,
  type LucideIcon,
  Plane,
  Settings2,
  UserRound,
  UsersRound,
} from 'lucide-react';
import type { ComponentType, ReactNode } from 'react';
import { lateScreen } from '../loading/screen.tsx';

type HrmsTab = {
  key: string;
  label: string;
  icon: LucideIcon;
  /** Any one of these rights opens it. */
  opensTo: readonly Permission[];
  /** Whether it is of use while the firm has HR switched off. */
  staysWhenOff?: boolean;
  /** Its code comes when it is needed. */
  View: ComponentType<{ meanwhile: ReactNode }>;
};

/** In the order of the tab bar. Each has a folder of its own. */
export const HRMS_TABS: readonly HrmsTab[] = [
  {
    key: 'me',
    label: 'My workspace',
    icon: UserRound,
    opensTo: [PERMISSIONS.HRMS_VIEW],
    View: lateScreen(() => import('./workspace/MyWorkspaceTab.tsx').then(file => file.MyWorkspaceTab)),
  },
  {
    key: 'visitors',
    label: 'Visitors',
    icon: DoorOpen,
    opensTo: [PERMISSIONS.HRMS_VISITORS_VIEW],
    View: lateScreen(() => import('./visitors/VisitorsTab.tsx').then(file => file.VisitorsTab)),
  },
  {
    key: 'employees',
    label: 'Employees',
    icon: UsersRound,
    opensTo: [PERMISSIONS.HRMS_EMPLOYEES_VIEW_TEAM, PERMISSIONS.HRMS_EMPLOYEES_VIEW_ALL],
    staysWhenOff: true,
    View: lateScreen(() =>
      import('./employees/EmployeeDirectoryTab.tsx').then(file => file.EmployeeDirectoryTab),
    ),
  },
  {
    key: 'attendance',
    label: 'Attendance',
    icon: CalendarCheck,
    opensTo: [
      PERMISSIONS.HRMS_ATTENDANCE_VIEW_TEAM,
      PERMISSIONS.HRMS_ATTENDANCE_VIEW_ALL,
      PERMISSIONS.HRMS_ATTENDANCE_CORRECTION_APPROVE,
      PERMISSIONS.HRMS_ATTENDANCE_APPROVE_OWN,
      PERMISSIONS.HRMS_ATTENDANCE_EDIT,
    ],
    View: lateScreen(() => import('./attendance/AttendanceTab.tsx').then(file => file.AttendanceTab)),
  },
  {
    key: 'leave',
    label: 'Leave',
    icon: Plane,
    opensTo: [
      PERMISSIONS.HRMS_LEAVE_VIEW_TEAM,
      PERMISSIONS.HRMS_LEAVE_VIEW_ALL,
      PERMISSIONS.HRMS_LEAVE_APPROVE,
    ],
    View: lateScreen(() => import('./leave/LeaveTab.tsx').then(file => file.LeaveTab)),
  },
  {
    key: 'reports',
    label: 'Reports',
    icon: ChartColumn,
    opensTo: [PERMISSIONS.HRMS_REPORTS_VIEW],
    View: lateScreen(() => import('./reports/ReportsTab.tsx').then(file => file.ReportsTab)),
  },
  {
    key: 'configuration',
    label: 'Configuration',
    icon: Settings2,
    opensTo: [
      PERMISSIONS.HRMS_CONFIG_DEPARTMENTS,
      PERMISSIONS.HRMS_CONFIG_SCHEDULES,
      PERMISSIONS.HRMS_CONFIG_HOLIDAYS,
      PERMISSIONS.HRMS_CONFIG_LEAVE_TYPES,
      PERMISSIONS.HRMS_CONFIG_SETTINGS,
    ],
    staysWhenOff: true,
    View: lateScreen(() =>
      import('./configuration/ConfigurationTab.tsx').then(file => file.ConfigurationTab),
    ),
  },
];
