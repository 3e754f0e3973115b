import type { Client } from '@morvela/contract/clients';
import { AvatarInitials, Select } from '@morvela/ui';
import type { ReactNode } from 'react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import type { AssignableUser } from './useAssignableUsers.ts';

type Props = Pick<Client, 'assignedTo' | 'assignedToUserId'> & {
  label: string;
  users: AssignableUser[];
  /** Null for nobody. */
  onChange: (userId: string | null) => void;
  disabled?: boolean;
  className?: string;
};

const NOBODY = '';

/** Who looks after a client. */
export const ClientAssigneeSelect = ({
  label,
  users,
  assignedTo,
  assignedToUserId = NOBODY,
  onChange,
  disabled,
  className,
}: Props) => {
  const { t } = widgetsTexts;
  const unassigned = t('clientsTable.unassigned', 'Unassigned');
  const isOffered = !assignedToUserId || users.some(({ userId }) => userId === assignedToUserId);
  const former = {
    value: assignedToUserId,
    label: assignedTo?.name ?? t('clientsTable.assigned', 'Assigned'),
  };
  const options: { value: string; label: string; drawn: ReactNode; disabled?: boolean }[] = [
    { value: NOBODY, label: unassigned, drawn: <span className="text-neutral-500">{unassigned}</span> },
    ...users.map(({ userId, name, initials, gradient }) => ({
      value: userId,
      label: name,
      drawn: (
        <span className="flex items-center gap-2">
          <AvatarInitials initials={initials} gradient={gradient} size={24} />
          <span className="truncate">{name}</span>
        </span>
      ),
    })),
    ...(isOffered ? [] : [{ ...former, drawn: former.label, disabled: true }]),
  ];
  return (
    <Select
      size="small"
      aria-label={label}
      className={className}
      disabled={disabled}
      value={assignedToUserId}
      options={options}
      optionRender={({ data }) => data.drawn}
      labelRender={({ value }) => options.find(option => option.value === value)?.drawn}
      showSearch={{ optionFilterProp: 'label' }}
      popupMatchSelectWidth={220}
      onChange={userId => onChange(userId || null)}
    />
  );
};
