import { Button as AntButton, type ButtonProps as AntButtonProps } from 'antd';
import { cn } from '../theme/cn.ts';

export type ButtonVariant = 'primary' | 'secondary' | 'danger' | 'ghost' | 'text' | 'link' | 'ai' | 'white';

export type ButtonProps = Omit<AntButtonProps, 'variant' | 'type'> & { variant?: ButtonVariant };

type VariantLook = { type: AntButtonProps['type']; danger?: boolean; look?: string };

export const variantMap: Readonly<Record<ButtonVariant, VariantLook>> = {
  primary: { type: 'primary' },
  secondary: { type: 'default' },
  danger: { type: 'primary', danger: true },
  ghost: { type: 'default', look: 'shadow-none' },
  text: { type: 'text' },
  link: { type: 'link' },
  // The last two stand on dark surfaces.
  ai: {
    type: 'primary',
    look: 'border-transparent bg-primary-600 text-white hover:bg-primary-700 disabled:opacity-50',
  },
  white: {
    type: 'default',
    look: 'border-white/20 bg-white/10 text-white hover:border-white/30 hover:bg-white/20 disabled:opacity-50',
  },
};

export function Button({ variant = 'secondary', danger, className, ...rest }: ButtonProps) {
  const { type, danger: isDangerVariant, look } = variantMap[variant];
  return (
    <AntButton {...rest} type={type} danger={isDangerVariant || danger} className={cn(look, className)} />
  );
}
