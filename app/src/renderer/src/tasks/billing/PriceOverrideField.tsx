import { Checkbox, Input, type InputProps } from '@morvela/ui';
import { useId } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { FieldError } from '../../forms/FieldError.tsx';
import { OVERRIDE_REASON_MAX, type PriceOverrideValue } from './priceOverride.ts';

type Props = {
  /** What the service costs without an override. */
  baseAmount: number | undefined;
  value: PriceOverrideValue;
  onChange: (value: PriceOverrideValue) => void;
  amountError?: string;
  reasonError?: string;
  amountRef?: InputProps['ref'];
};

export const PriceOverrideField = ({
  baseAmount,
  value,
  onChange,
  amountError,
  reasonError,
  amountRef,
}: Props) => {
  const { t } = taskTriageTexts;
  const errorId = useId();
  const stateOf = (error: string | undefined) =>
    error ? ({ status: 'error', 'aria-invalid': true, 'aria-describedby': errorId } as const) : {};
  return (
    <div className="py-1.5">
      <div className="flex items-center justify-between gap-3">
        <span className="text-neutral-500">{t('priceOverride.label', 'Price override')}</span>
        <Checkbox
          className="text-[13px]"
          checked={value.enabled}
          disabled={baseAmount === undefined}
          onChange={event => onChange({ ...value, enabled: event.target.checked })}
        >
          {t('priceOverride.toggle', 'Override for this task only')}
        </Checkbox>
      </div>
      {value.enabled && (
        <div className="mt-2 flex gap-2">
          <Input
            ref={amountRef}
            className="w-32 shrink-0"
            type="number"
            min={0}
            step={0.01}
            inputMode="decimal"
            prefix="₹"
            aria-label={t('priceOverride.amountLabel', 'Price (₹)')}
            placeholder={baseAmount === undefined ? undefined : String(baseAmount)}
            value={value.amount}
            onChange={event => onChange({ ...value, amount: event.target.value })}
            // A turn of the wheel over the field would change the price unnoticed.
            onWheel={event => event.currentTarget.blur()}
            {...stateOf(amountError)}
          />
          <Input
            maxLength={OVERRIDE_REASON_MAX}
            aria-label={t('priceOverride.reasonLabel', 'Reason')}
            placeholder={t('priceOverride.reasonPlaceholder', 'Reason (optional), e.g. negotiated discount')}
            value={value.reason}
            onChange={event => onChange({ ...value, reason: event.target.value })}
            {...stateOf(reasonError)}
          />
        </div>
      )}
      <FieldError id={errorId} message={value.enabled ? (amountError ?? reasonError) : undefined} />
      {baseAmount !== undefined && (
        <p className="mt-1 text-xs text-neutral-500">
          {t('priceOverride.hint', 'Rate card price ₹{{amount}} stays on record.', {
            amount: baseAmount.toLocaleString('en-IN'),
          })}
        </p>
      )}
    </div>
  );
};
