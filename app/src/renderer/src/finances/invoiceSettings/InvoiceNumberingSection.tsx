import {
  type FirmSettings,
  firmSettingsBody,
  INVOICE_PREFIX_MAX_LENGTH,
  PAYMENT_TERMS_MAX_DAYS,
} from '@morvela/contract/firmSettings';
import { Button, ErrorState, Input, InputNumber, Select, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { useGetFirmSettingsQuery, useUpdateFirmSettingsMutation } from '../../firm/firmSettingsApi.ts';
import { FormField } from '../../forms/FormField.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { FORM_SELECT_POPUP } from '../../widgets/formSelectPopup.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';

type Field = 'invoicePrefix' | 'dueDays' | 'currency';
type Edits = Partial<Pick<FirmSettings, Field>>;

const CURRENCY_OPTIONS = [
  { value: 'INR', label: 'INR (Rs)' },
  { value: 'USD', label: 'USD ($)' },
] as const;

/** What is wrong with each field. */
export const validateInvoiceSettings = (settings: FirmSettings): Partial<Record<string, string>> =>
  Object.fromEntries(
    firmSettingsBody
      .safeParse(settings)
      .error?.issues.toReversed()
      .map(({ path, message }) => [path[0], message]) ?? [],
  );

/** How invoices are numbered, and when they are due. */
export const InvoiceNumberingSection = () => {
  const { t } = settingsTexts;
  const { data: stored, isError, refetch } = useGetFirmSettingsQuery();
  const [updateSettings, { isLoading }] = useUpdateFirmSettingsMutation();
  const [edits, setEdits] = useState<Edits>({});
  const [errors, setErrors] = useState<Partial<Record<string, string>>>({});
  const [isSaved, setIsSaved] = useState(false);
  const settings = stored && { ...stored, ...edits };
  // One from before may be longer than tax law lets it be.
  const prefixError =
    errors.invoicePrefix ??
    (stored && edits.invoicePrefix === undefined ? validateInvoiceSettings(stored).invoicePrefix : undefined);

  const edit = (change: Edits) => {
    setIsSaved(false);
    setEdits(now => ({ ...now, ...change }));
    setErrors(now => ({
      ...now,
      ...Object.fromEntries(Object.keys(change).map(field => [field, undefined])),
    }));
  };
  const save = async () => {
    if (!settings || isLoading) return;
    const found = validateInvoiceSettings(settings);
    setErrors(found);
    if (Object.keys(found).length > 0) return;
    const { error } = await updateSettings(edits);
    if (error) return;
    await refetch();
    setIsSaved(true);
    // What was typed meanwhile is for the next save.
    setEdits(now =>
      Object.fromEntries(Object.entries(now).filter(([field, value]) => value !== edits[field as Field])),
    );
  };
  return (
    <form
      onSubmit={event => {
        event.preventDefault();
        void save();
      }}
    >
      <SettingsSection
        title={t('invoice.numberingTitle')}
        subtitle={t('invoice.numberingSubtitle')}
        action={
          <Button variant="primary" htmlType="submit" disabled={!settings} loading={isLoading}>
            {t(isSaved && Object.keys(edits).length === 0 ? 'common.saved' : 'common.save')}
          </Button>
        }
      >
        {settings ? (
          <div className="grid gap-4 md:grid-cols-2">
            <FormField label={t('invoice.fields.prefix')} required error={prefixError}>
              <Input
                value={settings.invoicePrefix}
                maxLength={INVOICE_PREFIX_MAX_LENGTH}
                status={prefixError && 'error'}
                onChange={({ target }) => edit({ invoicePrefix: target.value })}
              />
            </FormField>
            <FormField label={t('invoice.fields.nextNumber')}>
              <Input disabled value={t('invoice.fields.autoSequence')} />
            </FormField>
            <FormField label={t('invoice.fields.paymentTerms')} required error={errors.dueDays}>
              <InputNumber
                className="w-full"
                min={0}
                max={PAYMENT_TERMS_MAX_DAYS}
                precision={0}
                value={settings.dueDays}
                status={errors.dueDays && 'error'}
                onChange={days => edit({ dueDays: days ?? 0 })}
              />
            </FormField>
            <FormField label={t('invoice.fields.defaultCurrency')}>
              <Select
                classNames={FORM_SELECT_POPUP}
                value={settings.currency}
                options={[...CURRENCY_OPTIONS]}
                onChange={currency => edit({ currency })}
              />
            </FormField>
          </div>
        ) : isError ? (
          <ErrorState title={t('invoice.loadError')} onRetry={() => void refetch()} />
        ) : (
          <div className="flex justify-center py-6">
            <Spinner />
          </div>
        )}
      </SettingsSection>
    </form>
  );
};
