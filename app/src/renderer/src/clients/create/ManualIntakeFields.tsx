import { Alert, Input, InputTextArea, Select } from '@morvela/ui';
import type { Control } from 'react-hook-form';
import { clientsTexts } from '../../locales/enClients.ts';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import type { ManualIntakeValues } from './clientIntake.ts';

export const ManualIntakeFields = ({ control }: { control: Control<ManualIntakeValues> }) => {
  const { t } = clientsTexts;
  const text = (name: 'name' | 'email' | 'phone' | 'pan' | 'contactPerson', required = false) => (
    <ControlledField control={control} name={name} label={t(`fields.${name}.label`)} required={required}>
      {field => <Input {...field} autoComplete="off" placeholder={t(`fields.${name}.placeholder`)} />}
    </ControlledField>
  );
  return (
    <>
      <Alert message={t('createModal.manualNote')} />
      <div className="grid grid-cols-2 gap-4">
        {text('name', true)}
        <ControlledField control={control} name="type" label={t('fields.type.label')}>
          {field => (
            <Select
              {...field}
              classNames={FORM_SELECT_POPUP}
              options={[
                { value: 'INDIVIDUAL', label: t('fields.type.individual') },
                { value: 'COMPANY', label: t('fields.type.company') },
              ]}
            />
          )}
        </ControlledField>
        {text('email', true)}
        {text('phone', true)}
        {text('pan')}
        {text('contactPerson')}
      </div>
      <ControlledField control={control} name="address" label={t('fields.address.label')}>
        {field => (
          <InputTextArea
            {...field}
            autoSize={{ minRows: 2, maxRows: 6 }}
            placeholder={t('fields.address.placeholder')}
          />
        )}
      </ControlledField>
    </>
  );
};
