import type { Client } from '@morvela/contract/clients';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { skipToken } from '@reduxjs/toolkit/query';
import { type UIEvent, useState } from 'react';
import { clientsTexts } from '../locales/enClients.ts';
import { useGetClientQuery } from './clientsApi.ts';
import { useClientChoices } from './useClientChoices.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { type Choice, ChoiceSelect, type ChoiceSelectProps } from '../widgets/ChoiceSelect.tsx';
import { ListSpinner, withMoreToCome } from '../widgets/ListSpinner.tsx';

const LIST_HEIGHT = 180;
/** Room for the names of companies. */
const LIST_WIDTH = 360;
/** How far from the end of the list the next page is asked for. */
const END_PIXELS = 20;

type Props = Omit<ChoiceSelectProps, 'options' | 'showSearch'> & {
  /** The chosen client's name, for who may not see the firm's clients. */
  currentName?: string;
};

/** Finds a client of the firm by name, however many there are. */
export const ClientSelect = ({ value, currentName, onChange, onOpenChange, ...rest }: Props) => {
  const { t } = clientsTexts;
  const [typed, setTyped] = useState('');
  const { clients, isFirstPageLoading, isFetching, hasFailed, loadMore, askAgain } = useClientChoices(typed);
  const mayView = usePermissions().has(PERMISSIONS.CLIENTS_VIEW);
  const isListed = clients.some(({ id }) => id === value);
  const { currentData: found } = useGetClientQuery(mayView && value && !isListed ? value : skipToken);

  const toChoice = ({ id, name, isActive }: Pick<Client, 'id' | 'name' | 'isActive'>): Choice =>
    isActive
      ? { value: id, label: name }
      : { value: id, label: `${name} (${t('list.filters.inactive')})`, disabled: true };
  const chosen =
    found ?? (value && currentName ? { id: value, name: currentName, isActive: true } : undefined);
  const options = [...(chosen && !isListed ? [chosen] : []), ...clients].map(toChoice);

  const loadNearEnd = ({ currentTarget: list }: UIEvent<HTMLDivElement>) => {
    const isNearEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - END_PIXELS;
    if (isNearEnd && !hasFailed) loadMore();
  };
  return (
    <ChoiceSelect
      {...rest}
      // Its name is on the way.
      value={options.some(option => option.value === value) ? value : ''}
      options={options}
      loading={isFirstPageLoading}
      askAgain={askAgain}
      notFoundContent={isFetching ? <ListSpinner /> : undefined}
      virtual={false}
      listHeight={LIST_HEIGHT}
      popupMatchSelectWidth={LIST_WIDTH}
      onPopupScroll={loadNearEnd}
      popupRender={list => withMoreToCome(list, isFetching && !isFirstPageLoading)}
      showSearch={{ optionFilterProp: 'label', searchValue: typed, onSearch: setTyped }}
      onOpenChange={isOpen => {
        if (!isOpen) setTyped('');
        onOpenChange?.(isOpen);
      }}
      onChange={(clientId, option) => {
        setTyped('');
        onChange?.(clientId, option);
      }}
    />
  );
};
