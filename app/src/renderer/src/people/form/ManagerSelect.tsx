import { Spinner } from '@morvela/ui';
import { useState } from 'react';
import { userManagementTexts } from '../../locales/enUserManagement.ts';
import { usePeopleChoices } from '../../users/usePeopleChoices.ts';
import { ChoiceSelect, type ChoiceSelectProps } from '../../widgets/ChoiceSelect.tsx';

type Props = Omit<ChoiceSelectProps, 'value' | 'onChange' | 'options' | 'emptyLabel' | 'showSearch'> & {
  /** Null for nobody. */
  value: string | null;
  onChange: (userId: string | null) => void;
  /** Nobody reports to themselves. */
  ownId?: string;
};

/** To whom somebody reports. */
export const ManagerSelect = ({ value, onChange, ownId, ...rest }: Props) => {
  const [typed, setTyped] = useState('');
  const { people, isLoading, isSearching, askAgain } = usePeopleChoices(typed, {
    skip: false,
    chosenId: value ?? undefined,
  });
  return (
    <ChoiceSelect
      {...rest}
      value={value ?? ''}
      emptyLabel={userManagementTexts.t('inviteModal.fields.reportsTo.none')}
      loading={isLoading}
      askAgain={askAgain}
      showSearch={{ optionFilterProp: 'label', onSearch: setTyped }}
      notFoundContent={isSearching ? <Spinner size="small" /> : undefined}
      options={people
        .filter(({ userId }) => userId !== ownId)
        .map(({ userId, name, role }) => ({ value: userId, label: `${name} (${role})` }))}
      onChange={userId => onChange(userId || null)}
    />
  );
};
