import { InputNumber } from '@morvela/ui';
import { FormField } from '../../forms/FormField.tsx';

type Props = {
  label: string;
  hint?: string;
  value: number;
  onChange: (value: number) => void;
  /** Half hours, say. Without it the number is a whole one. */
  step?: number;
};

/** A number from 0. An emptied field is 0, and shows it. */
export const NumberField = ({ label, hint, value, onChange, step }: Props) => (
  <FormField label={label} hint={hint}>
    <InputNumber
      className="w-full"
      min={0}
      step={step}
      precision={step === undefined ? 0 : undefined}
      value={value}
      // Else 8 hours would read "8.0".
      formatter={(shown, { userTyping, input }) => (userTyping ? input : String(Number(shown)))}
      onChange={typed => onChange(typed ?? 0)}
    />
  </FormField>
);
