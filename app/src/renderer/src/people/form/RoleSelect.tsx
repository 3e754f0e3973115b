import { Select, type SelectProps } from '@morvela/ui';
import { useGetRolesQuery } from '../../users/usersApi.ts';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import { teamRoles } from '../teamRoles.ts';

type Option = { value: string; label: string };
type Props = Omit<SelectProps<string, Option>, 'options' | 'value'> & { value?: string };

const LIST_HEIGHT = 180;

/** The firm's roles, with their names. */
export const useTeamRoles = () => {
  const { data, isFetching, isError, refetch } = useGetRolesQuery();
  const roles = teamRoles(data);
  return {
    roles,
    isFetching,
    nameOf: (id?: string) => roles.find(role => role.id === id)?.name,
    idOf: (name: string) => roles.find(role => role.name === name)?.id,
    askAgain: isError ? refetch : undefined,
  };
};

export const RoleSelect = ({ value, ...rest }: Props) => {
  const { roles, isFetching, askAgain } = useTeamRoles();
  return (
    <Select<string, Option>
      {...rest}
      value={value || undefined}
      options={roles.map(({ id, name }) => ({ value: id, label: name }))}
      loading={isFetching}
      classNames={FORM_SELECT_POPUP}
      listHeight={LIST_HEIGHT}
      showSearch={{ optionFilterProp: 'label' }}
      onOpenChange={isOpen => {
        if (isOpen) void askAgain?.();
      }}
    />
  );
};
