import { stripMobilePrefix } from '@morvela/contract/indianIdentifiers';
import { Input, InputTextArea, Select, Tooltip } from '@morvela/ui';
import { AutoComplete } from 'antd';
import type { ControllerRenderProps } from 'react-hook-form';
import { clientsTexts } from '../../locales/enClients.ts';
import { DayPicker } from '../../widgets/DayPicker.tsx';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import { useGetClientGroupsQuery } from '../clientsApi.ts';
import { type ClientDetailField, type ClientDetailsValues, KEEP_IF_BLANK } from '../portalFields.ts';
import { todayIso } from '../portalFormats.ts';
import type { ClientFieldSpec } from './clientFormTabs.ts';

type Field = ControllerRenderProps<ClientDetailsValues, ClientFieldSpec['name']> & {
  status?: 'error';
  id?: string;
};
type Props = Field & { spec: ClientFieldSpec; mode: 'create' | 'edit'; isEmailLocked: boolean };

/** The control that fits a field of the client form. */
export const ClientFieldControl = ({ spec, mode, isEmailLocked, ...field }: Props) => {
  const { t } = clientsTexts;
  const { name, kind, options, maxLength, prefix, isUppercase, isDigitsOnly } = spec;
  if (name === 'groupName') return <GroupInput {...field} spec={spec} />;
  if (kind === 'select')
    return (
      <Select
        {...field}
        value={field.value || undefined}
        onChange={(value: string | undefined) => field.onChange(value ?? '')}
        classNames={FORM_SELECT_POPUP}
        options={options}
        allowClear={name !== 'type'}
        showSearch={{ optionFilterProp: 'label' }}
        placeholder={t('fields.selectPlaceholder')}
      />
    );
  if (kind === 'multiline')
    return (
      <InputTextArea
        {...field}
        autoSize={{ minRows: 2, maxRows: 6 }}
        maxLength={maxLength}
        placeholder={spec.placeholder}
      />
    );
  if (kind === 'date') return <DayPicker {...field} lastDay={todayIso()} />;

  const keepsStored = mode === 'edit' && KEEP_IF_BLANK.includes(name as ClientDetailField);
  const isLocked = name === 'email' && isEmailLocked;
  const input = (
    <Input
      {...field}
      autoComplete="off"
      disabled={isLocked}
      prefix={prefix}
      // A number that is pasted with its spaces and its country would lose its last digits.
      maxLength={isDigitsOnly ? undefined : maxLength}
      inputMode={isDigitsOnly ? 'numeric' : undefined}
      className={isUppercase ? '[&:not(:placeholder-shown)]:uppercase' : undefined}
      placeholder={keepsStored ? t('fields.keepUnchanged') : spec.placeholder}
      onChange={({ target }) => field.onChange(isDigitsOnly ? toDigits(target.value, spec) : target.value)}
    />
  );
  return isLocked ? <Tooltip title={t('fields.emailLocked')}>{input}</Tooltip> : input;
};

const toDigits = (text: string, { prefix, maxLength }: ClientFieldSpec) =>
  (prefix ? stripMobilePrefix(text) : text.replaceAll(/\D/g, '')).slice(0, maxLength);

/** One of the firm's groups, or a new one. */
const GroupInput = ({ spec, onChange, ...field }: Field & { spec: ClientFieldSpec }) => {
  const { data: groups = [] } = useGetClientGroupsQuery();
  return (
    <AutoComplete
      {...field}
      value={field.value}
      onChange={(value: string | undefined) => onChange(value ?? '')}
      className="w-full"
      allowClear
      classNames={FORM_SELECT_POPUP}
      options={groups.map(value => ({ value }))}
      showSearch={{
        filterOption: (typed, option) => (option?.value ?? '').toLowerCase().includes(typed.toLowerCase()),
      }}
    >
      <Input maxLength={spec.maxLength} placeholder={spec.placeholder} />
    </AutoComplete>
  );
};
