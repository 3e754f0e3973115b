import type { Client } from '@morvela/contract/clients';
import { Select } from '@morvela/ui';
import { useGetBankAccountsQuery, useSetClientBankAccountMutation } from '../finances/bankAccountsApi.ts';
import { clientsTexts } from '../locales/enClients.ts';

/** Which of the firm's accounts stands on the client's invoices. */
export const PaymentAccount = ({ client }: { client: Client }) => {
  const { t } = clientsTexts;
  const { data: accounts = [], isFetching, isError, refetch } = useGetBankAccountsQuery();
  const [setAccount, { isLoading }] = useSetClientBankAccountMutation();
  const usual = accounts.find(({ isDefault }) => isDefault);
  const usualText = usual
    ? `${t('profile.billing.usingFirmDefault')}: ${usual.label}`
    : t(isError ? 'profile.billing.accountsFailed' : 'profile.billing.noFirmDefault');
  return (
    <section className="flex flex-wrap items-center gap-3 rounded-lg border bg-surface-card px-4 py-3">
      <div className="min-w-0 flex-1">
        <h2 className="m-0 text-[13px] font-semibold text-neutral-900">
          {t('profile.billing.paymentAccount')}
        </h2>
        <p className="m-0 text-xs text-neutral-500">{t('profile.billing.paymentAccountHint')}</p>
      </div>
      <Select
        aria-label={t('profile.billing.paymentAccount')}
        className="w-75"
        allowClear
        onOpenChange={isOpen => {
          if (isOpen && isError) void refetch();
        }}
        loading={isLoading}
        value={client.defaultBankAccountId}
        placeholder={isFetching ? '' : usualText}
        options={accounts.map(({ id, label, accountNumberMasked, isDefault }) => ({
          value: id,
          label: `${label} · ${accountNumberMasked}${isDefault ? ' (firm default)' : ''}`,
        }))}
        onChange={(id: string | undefined) =>
          void setAccount({ clientId: client.id, bankAccountId: id ?? null })
        }
      />
    </section>
  );
};
