import { PERMISSIONS } from '@morvela/contract/permissions';
import { ViewToggle } from '@morvela/ui';
import { useState } from 'react';
import { hrmsTexts } from '../../locales/enHrms.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { AttendanceDashboardView } from './AttendanceDashboardView.tsx';
import { AttendanceRecordsView } from './AttendanceRecordsView.tsx';
import { CorrectionQueueView } from './CorrectionQueueView.tsx';

const VIEWS = [
  {
    key: 'dashboard',
    opensTo: [PERMISSIONS.HRMS_ATTENDANCE_VIEW_TEAM, PERMISSIONS.HRMS_ATTENDANCE_VIEW_ALL],
    View: AttendanceDashboardView,
  },
  { key: 'records', opensTo: [PERMISSIONS.HRMS_VIEW], View: AttendanceRecordsView },
  {
    key: 'corrections',
    opensTo: [PERMISSIONS.HRMS_ATTENDANCE_CORRECTION_APPROVE, PERMISSIONS.HRMS_ATTENDANCE_APPROVE_OWN],
    View: CorrectionQueueView,
  },
] as const;

/** What managers and HR see of the attendance of others. */
export const AttendanceTab = () => {
  const { t } = hrmsTexts;
  const { hasAny } = usePermissions();
  const [chosen, setChosen] = useState<string>();
  const views = VIEWS.filter(({ opensTo }) => hasAny(opensTo));
  const active = views.find(({ key }) => key === chosen) ?? views[0];
  return (
    active && (
      <div className="grid gap-4">
        <ViewToggle
          className="justify-self-start"
          options={views.map(({ key }) => ({ key, label: t(`attendance.tabs.${key}`) }))}
          value={active.key}
          onChange={setChosen}
        />
        <active.View />
      </div>
    )
  );
};
