import { PERMISSIONS } from '@morvela/contract/permissions';
import { Empty, ViewToggle } from '@morvela/ui';
import { useRef } from 'react';
import { mayLeave } from '../../forms/leaving.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { DepartmentsSection } from './DepartmentsSection.tsx';
import { HolidaysSection } from './HolidaysSection.tsx';
import { HrmsSettingsSection } from './HrmsSettingsSection.tsx';
import { LeaveTypesSection } from './LeaveTypesSection.tsx';
import { SchedulesSection } from './SchedulesSection.tsx';
import { useLinkedChoice } from '../useLinkedChoice.ts';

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

/** How the firm's working day is set up. */
export const ConfigurationTab = () => {
  const { has } = usePermissions();
  const [picked, setPicked] = useLinkedChoice('section');
  const panel = useRef<HTMLDivElement>(null);

  const sections = SECTIONS.filter(({ right }) => has(right));
  const active = sections.find(({ key }) => key === picked) ?? sections[0];
  if (!active) return <Empty description="You do not have access to HRMS configuration" />;

  const pick = async (section: string) => {
    if (section !== active.key && (await mayLeave(panel.current))) setPicked(section);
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
