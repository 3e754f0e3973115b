import { PERMISSIONS } from '@morvela/contract/permissions';
import { Empty, ViewToggle } from '@morvela/ui';
import { useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { mayLeave } from '../../forms/leaving.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { DepartmentsSection } from './DepartmentsSection.tsx';
import { HolidaysSection } from './HolidaysSection.tsx';
import { HrmsSettingsSection } from './HrmsSettingsSection.tsx';
import { LeaveTypesSection } from './LeaveTypesSection.tsx';
import { SchedulesSection } from './SchedulesSection.tsx';

const SECTIONS = [
  {
    key: 'departments',
    label: 'Departments',
    right: PERMISSIONS.HRMS_CONFIG_DEPARTMENTS,
    Section: DepartmentsSection,
  },
  {
    key: 'schedules',
    label: 'Work schedules',
    right: PERMISSIONS.HRMS_CONFIG_SCHEDULES,
    Section: SchedulesSection,
  },
  {
    key: 'holidays',
    label: 'Holidays',
    right: PERMISSIONS.HRMS_CONFIG_HOLIDAYS,
    Section: HolidaysSection,
  },
  {
    key: 'leaveTypes',
    label: 'Leave types & policies',
    right: PERMISSIONS.HRMS_CONFIG_LEAVE_TYPES,
    Section: LeaveTypesSection,
  },
  {
    key: 'settings',
    label: 'HRMS settings',
    right: PERMISSIONS.HRMS_CONFIG_SETTINGS,
    Section: HrmsSettingsSection,
  },
] as const;

/** The section that the way here names, and which way that was. */
const useRequest = () => {
  const { state, search, key } = useLocation();
  const named: unknown = (state as { section?: unknown } | null)?.section;
  const section = (typeof named === 'string' && named) || new URLSearchParams(search).get('section');
  return { section, way: section && key };
};

/** How the firm's working day is set up. */
export const ConfigurationTab = () => {
  const { has } = usePermissions();
  const request = useRequest();
  const [picked, setPicked] = useState(request);
  // A later link counts for more than what was picked before it.
  if (picked.way !== request.way) setPicked(request);
  const panel = useRef<HTMLDivElement>(null);

  const sections = SECTIONS.filter(({ right }) => has(right));
  const active = sections.find(({ key }) => key === picked.section) ?? sections[0];
  if (!active) return <Empty description="You do not have access to HRMS configuration" />;

  const pick = async (section: string) => {
    if (section !== active.key && (await mayLeave(panel.current))) setPicked({ section, way: request.way });
  };
  return (
    <div className="grid gap-4">
      <ViewToggle
        className="flex-wrap justify-self-start"
        options={sections}
        value={active.key}
        onChange={section => void pick(section)}
      />
      <div ref={panel} className="grid gap-4">
        <active.Section />
      </div>
    </div>
  );
};
