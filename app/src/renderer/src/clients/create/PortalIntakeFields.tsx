import { Alert, Input, InputPassword } from '@morvela/ui';
import type { Control } from 'react-hook-form';
import { clientsTexts } from '../../locales/enClients.ts';
import { ControlledField } from '../../forms/ControlledField.tsx';
import { FormLegend } from '../../forms/FormLegend.tsx';
import type { PortalIntakeValues } from './clientIntake.ts';

const PAN_LENGTH = 10;

export const PortalIntakeFields = ({ control }: { control: Control<PortalIntakeValues> }) => {
  const { t } = clientsTexts;
  return (
    <>
      <Alert message={t('createModal.intakeNote')} />
      <fieldset className="grid grid-cols-2 gap-4">
        <FormLegend>{t('sections.taxIdentifiers')}</FormLegend>
        <ControlledField control={control} name="pan" label={t('fields.pan.label')} required>
          {({ onChange, ...field }) => (
            <Input
              {...field}
              autoComplete="off"
              maxLength={PAN_LENGTH}
              placeholder={t('fields.pan.placeholder')}
              onChange={event => onChange(event.target.value.toUpperCase())}
            />
          )}
        </ControlledField>
        <ControlledField control={control} name="incomeTaxPassword" label={t('fields.itPassword.label')}>
          {field => (
            <InputPassword
              {...field}
              autoComplete="new-password"
              placeholder={t('fields.itPassword.placeholder')}
            />
          )}
        </ControlledField>
      </fieldset>
      <fieldset className="grid grid-cols-2 gap-4">
        <FormLegend>{t('sections.portalAccess')}</FormLegend>
        <ControlledField control={control} name="gstUsername" label={t('fields.gstUsername.label')}>
          {field => <Input {...field} autoComplete="off" placeholder={t('fields.gstUsername.placeholder')} />}
        </ControlledField>
        <ControlledField control={control} name="gstPassword" label={t('fields.gstPassword.label')}>
          {field => (
            <InputPassword
              {...field}
              autoComplete="new-password"
              placeholder={t('fields.gstPassword.placeholder')}
            />
          )}
        </ControlledField>
      </fieldset>
    </>
  );
};
