import type { LeaveBalance } from '@morvela/contract/leave';
import { Alert, Button, Card, ProgressBar } from '@morvela/ui';
import { useGetLeaveBalancesQuery } from '../hrmsApi.ts';
import { LEAVE_TYPE_COLOR } from '../leaveVocabulary.ts';

/** What the user has left of each kind of leave. */
export const LeaveBalances = () => {
  const { data: balances = [], isError, refetch } = useGetLeaveBalancesQuery();
  if (isError && balances.length === 0) {
    return (
      <Alert
        type="error"
        message="Your leave balances could not be loaded."
        action={
          <Button size="small" onClick={() => void refetch()}>
            Try again
          </Button>
        }
      />
    );
  }
  if (balances.length === 0) return null;
  return (
    <div className="grid grid-cols-2 gap-4 md:grid-cols-3 xl:grid-cols-5">
      {balances.map(balance => (
        <BalanceCard key={balance.leaveTypeId} balance={balance} />
      ))}
    </div>
  );
};

const BalanceCard = ({ balance }: { balance: LeaveBalance }) => {
  const { name, colorHex = LEAVE_TYPE_COLOR, used, pending, available } = balance;
  const total = balance.allocated + balance.carriedForward + balance.adjustment;
  const usedPercent = total > 0 ? Math.min(100, Math.round((used / total) * 100)) : 0;
  return (
    <Card classNames={{ body: 'px-4 py-3' }}>
      <h3 className="m-0 flex items-center gap-2 text-[13px] font-medium text-neutral-600">
        <span aria-hidden className="size-2 shrink-0 rounded-full" style={{ backgroundColor: colorHex }} />
        <span title={name} className="truncate">
          {name}
        </span>
      </h3>
      <p className="m-0 mt-1 text-2xl font-bold text-neutral-900">
        {available} <span className="text-[13px] font-normal text-neutral-500">/ {total}</span>
      </p>
      <ProgressBar
        aria-label={`${name} used`}
        size="small"
        percent={usedPercent}
        strokeColor={colorHex}
        showInfo={false}
      />
      <p className="m-0 text-xs text-neutral-500">
        {used} used{pending > 0 && ` · ${pending} pending`}
      </p>
    </Card>
  );
};
