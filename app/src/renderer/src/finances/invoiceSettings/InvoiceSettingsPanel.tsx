import { SectionTitle } from '../../forms/SectionTitle.tsx';
import { settingsTexts } from '../../locales/enSettings.ts';
import { BankAccountsSection } from './BankAccountsSection.tsx';
import { InvoiceNumberingSection } from './InvoiceNumberingSection.tsx';

/** What stands on every invoice of the firm. */
export const InvoiceSettingsPanel = () => {
  const { t } = settingsTexts;
  return (
    <>
      <SectionTitle title={t('invoice.sectionTitle')} description={t('invoice.sectionDescription')} />
      <InvoiceNumberingSection />
      <BankAccountsSection />
    </>
  );
};
