import { useState } from 'react';
import { usePeopleChoices } from '../../users/usePeopleChoices.ts';
import { ChoiceSelect, type ChoiceSelectProps } from '../../widgets/ChoiceSelect.tsx';
import { CUSTOM_HOST } from './visitForm.ts';

type Props = Omit<ChoiceSelectProps, 'options' | 'showSearch' | 'emptyLabel'> & {
  /** Who is visited already, and may have left the firm since. */
  current?: { userId: string; name: string };
};

const SOMEONE_ELSE = { value: CUSTOM_HOST, label: 'Someone else (type a name)' };

/** The member whom a visitor comes to see. */
export const HostSelect = ({ current, ...rest }: Props) => {
  const [typed, setTyped] = useState('');
  const { people, isLoading, isSearching, askAgain } = usePeopleChoices(typed, {
    skip: false,
    chosenId: rest.value === CUSTOM_HOST ? undefined : rest.value,
  });
  const isListed = !current || people.some(({ userId }) => userId === current.userId);
  return (
    <ChoiceSelect
      {...rest}
      emptyLabel="Choose a team member"
      loading={isLoading || isSearching}
      askAgain={askAgain}
      showSearch={{
        onSearch: setTyped,
        // Whoever isn't found is someone else.
        filterOption: (text, option) =>
          option?.value === CUSTOM_HOST ||
          Boolean(option?.label.toLowerCase().includes(text.trim().toLowerCase())),
      }}
      options={[
        ...(isListed ? people : [current, ...people]).map(({ userId, name }) => ({
          value: userId,
          label: name,
        })),
        SOMEONE_ELSE,
      ]}
    />
  );
};
