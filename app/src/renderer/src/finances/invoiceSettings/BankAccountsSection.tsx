import type { BankAccount } from '@morvela/contract/bankAccounts';
import { Button, ErrorState, Spinner, StatusPill } from '@morvela/ui';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { financesTexts } from '../../locales/enFinances.ts';
import { SettingsSection } from '../../widgets/SettingsSection.tsx';
import {
  useDeleteBankAccountMutation,
  useGetBankAccountsQuery,
  useSetDefaultBankAccountMutation,
} from '../bankAccountsApi.ts';
import { BankAccountModal } from './BankAccountModal.tsx';

/** Where the firm's clients pay. */
export const BankAccountsSection = () => {
  const { t } = financesTexts;
  const { data: accounts, isError, refetch } = useGetBankAccountsQuery();
  const [dialog, setDialog] = useState<{ open: boolean; account?: BankAccount }>({ open: false });
  return (
    <SettingsSection
      title={t('bankAccounts.title')}
      subtitle={t('bankAccounts.subtitle')}
      action={
        <Button variant="primary" icon={<Plus size={14} />} onClick={() => setDialog({ open: true })}>
          {t('bankAccount.add')}
        </Button>
      }
    >
      {accounts ? (
        accounts.length === 0 ? (
          <p className="m-0 text-[13px] text-neutral-500">{t('bankAccounts.none')}</p>
        ) : (
          <ul className="m-0 grid list-none divide-y p-0">
            {accounts.map(account => (
              <AccountRow
                key={account.id}
                account={account}
                onEdit={() => setDialog({ open: true, account })}
              />
            ))}
          </ul>
        )
      ) : isError ? (
        <ErrorState title={t('bankAccounts.loadFailed')} onRetry={() => void refetch()} />
      ) : (
        <div className="flex justify-center py-6">
          <Spinner />
        </div>
      )}
      <BankAccountModal {...dialog} onClose={() => setDialog(({ account }) => ({ open: false, account }))} />
    </SettingsSection>
  );
};

const AccountRow = ({ account, onEdit }: { account: BankAccount; onEdit: () => void }) => {
  const { t } = financesTexts;
  const [setDefault, defaulting] = useSetDefaultBankAccountMutation();
  const [deleteAccount, deleting] = useDeleteBankAccountMutation();
  const { id, label, bankName, bankBranch, accountNumberMasked, ifsc, isDefault } = account;
  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-2 py-3 first:pt-0 last:pb-0">
      <div className="min-w-52 flex-1">
        <div className="flex items-center gap-2 text-sm font-semibold text-neutral-900">
          <span className="min-w-0 wrap-anywhere">{label}</span>
          {isDefault && (
            <StatusPill size="sm" status="success">
              {t('bankAccounts.default')}
            </StatusPill>
          )}
        </div>
        <div className="text-[13px] wrap-anywhere text-neutral-500">
          {[bankName, bankBranch, accountNumberMasked, ifsc].filter(Boolean).join(' · ')}
        </div>
      </div>
      <div className="flex gap-2">
        {!isDefault && (
          <Button size="small" loading={defaulting.isLoading} onClick={() => void setDefault(id)}>
            {t('bankAccounts.setDefault')}
          </Button>
        )}
        <Button size="small" onClick={onEdit}>
          {t('bankAccounts.edit')}
        </Button>
        <Button size="small" loading={deleting.isLoading} onClick={() => void deleteAccount(id)}>
          {t('bankAccounts.delete')}
        </Button>
      </div>
    </li>
  );
};
