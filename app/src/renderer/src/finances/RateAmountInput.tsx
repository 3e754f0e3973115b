import { Input } from '@morvela/ui';
import type { FormEvent } from 'react';

type Props = {
  label: string;
  placeholder: string;
  value: number | null;
  onChange: (amount: number | null) => void;
};

const MAX_RATE_DIGITS = 7;

const digitsOf = (text: string) => text.replace(/\D/g, '');

/** Takes whole rupees. Of what is typed or pasted, only the digits count: "₹12,500" is 12500. */
export const RateAmountInput = ({ label, placeholder, value, onChange }: Props) => (
  <Input
    aria-label={label}
    className="h-8 w-26"
    prefix="₹"
    inputMode="numeric"
    autoComplete="off"
    placeholder={placeholder}
    value={value ?? ''}
    onBeforeInput={refuseEighthDigit}
    onChange={event => {
      const digits = digitsOf(event.target.value).slice(0, MAX_RATE_DIGITS);
      onChange(digits ? Number(digits) : null);
    }}
  />
);

/** One typed into the middle of a full amount would push out its last digit. */
const refuseEighthDigit = (event: FormEvent<HTMLInputElement> & { data?: string }) => {
  const { value, selectionStart, selectionEnd } = event.currentTarget;
  const kept = value.length - ((selectionEnd ?? 0) - (selectionStart ?? 0));
  if (event.data?.length === 1 && kept >= MAX_RATE_DIGITS) event.preventDefault();
};
