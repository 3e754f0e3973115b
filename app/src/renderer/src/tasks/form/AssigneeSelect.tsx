import { PERMISSIONS } from '@morvela/contract/permissions';
import { canAssignTask } from '@morvela/contract/taskRights';
import { useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { useTaskAssigner } from '../../permissions/taskAssigner.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import { usePeopleChoices } from '../../users/usePeopleChoices.ts';
import { ChoiceSelect, type ChoiceSelectProps } from '../../widgets/ChoiceSelect.tsx';
import { ListSpinner } from '../../widgets/ListSpinner.tsx';

type Props = Omit<ChoiceSelectProps, 'options' | 'showSearch'> & {
  /** Whose task it is already, for who may not see the firm's people. */
  current?: { userId: string; name: string };
};

const MAY_ASSIGN = [PERMISSIONS.USERS_VIEW, PERMISSIONS.TASKS_CREATE, PERMISSIONS.TASKS_UPDATE];

export const AssigneeSelect = ({ current, ...rest }: Props) => {
  const { t } = taskTriageTexts;
  const assigner = useTaskAssigner();
  const maySeePeople = usePermissions().hasAny(MAY_ASSIGN);
  const [typed, setTyped] = useState('');
  const {
    people: users,
    isLoading,
    isSearching,
    askAgain,
  } = usePeopleChoices(typed, { skip: !maySeePeople, chosenId: rest.value });
  const isListed = !current || users.some(({ userId }) => userId === current.userId);
  const people = isListed ? users : [current, ...users];
  return (
    <ChoiceSelect
      loading={isLoading}
      {...rest}
      askAgain={askAgain}
      showSearch={{ optionFilterProp: 'label', onSearch: setTyped }}
      notFoundContent={isSearching ? <ListSpinner /> : undefined}
      options={people.map(person => {
        const isSenior = !canAssignTask(assigner, person);
        return {
          value: person.userId,
          label: person.name,
          disabled: isSenior,
          title: isSenior ? t('options.moreSenior', 'More senior than you') : person.name,
        };
      })}
    />
  );
};
