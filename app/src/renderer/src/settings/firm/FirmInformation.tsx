import type { LEGAL_CONSTITUTIONS } from '@morvela/contract/firm';
import { Alert, Button, Spinner } from '@morvela/ui';
import type { FirmProfile } from '../../firm/firmProfile.ts';
import { INDIAN_STATES } from '../../firm/indianStates.ts';
import { formatShortDate } from '../../formatters/dates.ts';
import { settingsTexts } from '../../locales/enSettings.ts';
import { useAppSelector } from '../../store/storeHooks.ts';
import { formatExpertise } from '../../users/formatExpertise.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import { ChoiceField, FieldGroup, FixedField, TextField } from './FirmFields.tsx';
import { ADDRESS_LINE_MAX, type FirmField } from './firmForm.ts';
import { useFirmForm } from './useFirmForm.ts';

const NONE = '—';

const CONSTITUTION_NAMES: Record<(typeof LEGAL_CONSTITUTIONS)[number], string> = {
  SOLE: 'Sole Proprietorship',
  PARTNERSHIP: 'Partnership',
  LLP: 'Limited Liability Partnership',
  COMPANY: 'Private Limited Company',
};
const CONSTITUTION_OPTIONS = Object.entries(CONSTITUTION_NAMES).map(([value, label]) => ({ value, label }));

/** "ADDRESS_PENDING" as "Address Pending" */
const prettyStatus = (status: string) =>
  status
    .toLowerCase()
    .replaceAll('_', ' ')
    .replaceAll(/\b[a-z]/g, letter => letter.toUpperCase());

const toUpperCase = (text: string) => text.toUpperCase();
const toDigits = (text: string) => text.replaceAll(/\D/g, '');
const comeIntoSight = (element: HTMLElement | null) => element?.scrollIntoView({ block: 'center' });

type Props = {
  profile: FirmProfile | undefined;
  isLoading: boolean;
  reload: () => void;
  mayEdit: boolean;
};

export const FirmInformation = ({ profile, isLoading, reload, mayEdit }: Props) => {
  const { t } = settingsTexts;
  const form = useFirmForm(profile);
  const role = useAppSelector(state => state.auth.user?.roles[0]);
  const { failure } = form;
  const editable = (field: FirmField) => ({ form, field, disabled: !mayEdit });
  return (
    <form
      ref={form.place}
      noValidate
      onSubmit={event => {
        event.preventDefault();
        void form.handleSaveFirm();
      }}
    >
      <SettingsSection
        title={t('firm.infoTitle')}
        subtitle={t('firm.infoSubtitle')}
        action={
          mayEdit && (
            <Button variant="primary" htmlType="submit" loading={form.isSaving} disabled={!profile}>
              {t(form.isSaved ? 'common.saved' : 'common.saveChanges')}
            </Button>
          )
        }
      >
        {isLoading ? (
          <output className="flex flex-col items-center gap-3 py-10 text-[13px] text-neutral-600">
            <Spinner size="large" />
            {t('firm.loading')}
          </output>
        ) : (
          <div className="@container grid grid-cols-1 gap-5">
            {!profile && (
              <Alert
                type="error"
                message={t('firm.loadError')}
                action={
                  <Button size="small" onClick={reload}>
                    {t('firm.retry')}
                  </Button>
                }
              />
            )}
            {failure.message && (
              <div key={failure.number} ref={comeIntoSight}>
                <Alert type="error" message={failure.message} closable onClose={form.clearFailure} />
              </div>
            )}
            <FieldGroup name={t('firm.groups.details')}>
              <TextField {...editable('name')} label={t('firm.fields.name')} isWide required />
              <ChoiceField
                {...editable('legalConstitution')}
                label={t('firm.fields.legalConstitution')}
                options={CONSTITUTION_OPTIONS}
              />
              <TextField {...editable('yearEstablished')} label={t('firm.fields.yearEstablished')} />
              <FixedField label={t('firm.fields.pan')} value={profile?.pan ?? ''} />
              <TextField
                {...editable('gstin')}
                label={t('firm.fields.gstin')}
                disabled={!mayEdit || Boolean(profile?.gstin)}
                maxLength={15}
                clean={toUpperCase}
              />
              <TextField
                {...editable('icaiFirmRegNo')}
                label={t('firm.fields.icaiRegistration')}
                maxLength={20}
                clean={toUpperCase}
              />
              <TextField {...editable('ownerFullName')} label={t('firm.fields.ownerName')} />
            </FieldGroup>
            <FieldGroup name={t('firm.groups.account')}>
              <FixedField
                label={t('firm.fields.accountStatus')}
                value={
                  profile
                    ? `${prettyStatus(profile.onboardingStatus) || NONE} · ${t(profile.isActive ? 'firm.active' : 'firm.inactive')}`
                    : NONE
                }
              />
              <FixedField
                label={t('firm.fields.memberSince')}
                value={formatShortDate(profile?.createdAt) || NONE}
              />
              <FixedField label={t('firm.fields.yourDesignation')} value={role?.roleName || NONE} isWide />
              <FixedField
                label={t('firm.fields.yourExpertise')}
                value={formatExpertise(role?.expertise)}
                isWide
              />
            </FieldGroup>
            <FieldGroup name={t('firm.groups.address')}>
              <TextField
                {...editable('officeAddress')}
                label={t('firm.fields.officeAddress')}
                isWide
                maxLength={ADDRESS_LINE_MAX}
              />
              <TextField
                {...editable('officeAddressLine2')}
                label={t('firm.fields.officeAddressLine2')}
                isWide
                maxLength={ADDRESS_LINE_MAX}
              />
              <TextField {...editable('city')} label={t('firm.fields.city')} />
              <ChoiceField
                {...editable('state')}
                label={t('firm.fields.state')}
                isWide
                options={INDIAN_STATES}
              />
              <TextField {...editable('pinCode')} label={t('firm.fields.pinCode')} clean={toDigits} />
            </FieldGroup>
            <FieldGroup name={t('firm.groups.contact')}>
              <FixedField label={t('firm.fields.contactEmail')} value={profile?.contactEmail ?? ''} isWide />
              <FixedField label={t('firm.fields.contactPhone')} value={profile?.contactPhone ?? ''} isWide />
            </FieldGroup>
          </div>
        )}
      </SettingsSection>
    </form>
  );
};
