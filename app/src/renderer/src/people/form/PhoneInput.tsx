import { stripMobilePrefix } from '@morvela/contract/indianIdentifiers';
import { Input, type InputProps } from '@morvela/ui';

const DIGITS = 10;

type Props = Omit<InputProps, 'onChange'> & { onChange: (phone: string) => void };

/** Takes ten digits, also of a number that is pasted with its spaces and its country. */
export const PhoneInput = ({ onChange, ...rest }: Props) => (
  <Input
    {...rest}
    inputMode="numeric"
    autoComplete="off"
    onChange={({ target }) => onChange(stripMobilePrefix(target.value).slice(0, DIGITS))}
  />
);
