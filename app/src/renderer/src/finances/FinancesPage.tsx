import { Tabs } from '@morvela/ui';
import { useState } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { financesTexts } from '../locales/enFinances.ts';
import { CircleBillsTab } from './bills/CircleBillsTab.tsx';
import { InvoicesTab } from './list/InvoicesTab.tsx';
import { useInvoiceList } from './list/useInvoiceList.ts';

/** What the firm charges, and what other firms charge it. */
export const FinancesPage = () => {
  const { t } = financesTexts;
  const [tab, setTab] = useState<'invoices' | 'bills'>('invoices');
  // Asked for here, so that a look at the bills loses neither filter nor page.
  const list = useInvoiceList();
  return (
    <div className="flex h-full min-h-0 flex-col gap-3">
      <h1 className="m-0 text-xl font-semibold text-neutral-900">{commonTexts.t('nav.finances')}</h1>
      <Tabs
        items={[
          { key: 'invoices', label: t('page.tabs.invoices') },
          { key: 'bills', label: t('page.tabs.bills') },
        ]}
        activeKey={tab}
        onChange={setTab}
      />
      {tab === 'invoices' ? <InvoicesTab list={list} /> : <CircleBillsTab />}
    </div>
  );
};
