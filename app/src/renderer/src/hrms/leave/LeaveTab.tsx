import { PERMISSIONS } from '@morvela/contract/permissions';
import { ViewToggle } from '@morvela/ui';
import { useState } from 'react';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { AllRequests } from './AllRequests.tsx';
import { ApprovalQueue } from './ApprovalQueue.tsx';
import { WhoIsAway } from './WhoIsAway.tsx';

const VIEWS = [
  {
    key: 'queue',
    label: 'Awaiting my decision',
    opensTo: [PERMISSIONS.HRMS_LEAVE_APPROVE],
    View: ApprovalQueue,
  },
  { key: 'all', label: 'All requests', opensTo: [PERMISSIONS.HRMS_VIEW], View: AllRequests },
  {
    key: 'away',
    label: 'Who is away',
    opensTo: [PERMISSIONS.HRMS_LEAVE_VIEW_TEAM, PERMISSIONS.HRMS_LEAVE_VIEW_ALL],
    View: WhoIsAway,
  },
] as const;

/** The leave of others: to decide, to look up, and who is away when. */
export const LeaveTab = () => {
  const { hasAny } = usePermissions();
  const [chosen, setChosen] = useState<string>();
  const views = VIEWS.filter(({ opensTo }) => hasAny(opensTo));
  const active = views.find(({ key }) => key === chosen) ?? views[0];
  return (
    active && (
      <div className="grid gap-4">
        <ViewToggle className="justify-self-start" options={views} value={active.key} onChange={setChosen} />
        <active.View />
      </div>
    )
  );
};
