import { LoaderCircle } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';

type Props = ComponentProps<'button'> & {
  variant?: 'primary' | 'secondary';
  icon?: ReactNode;
  /** Shows a spinner in the icon's place and takes no press. */
  loading?: boolean;
};

const LOOK = {
  primary: 'border-transparent bg-primary-700 text-white shadow-primary enabled:hover:bg-primary-800',
  secondary:
    'border-border-default bg-surface-card text-neutral-700 enabled:hover:border-primary-600 enabled:hover:text-primary-700',
};

export const PlainButton = ({
  variant = 'primary',
  type = 'button',
  icon,
  loading = false,
  disabled = false,
  children,
  ...props
}: Props) => (
  <button
    {...props}
    type={type}
    disabled={disabled || loading}
    aria-busy={loading}
    className={`flex h-11 w-full cursor-pointer items-center justify-center gap-2.5 rounded-lg border text-base font-medium transition-colors focus-visible:outline-2 focus-visible:outline-offset-2 focus-visible:outline-primary-600 disabled:cursor-not-allowed disabled:opacity-60 ${LOOK[variant]}`}
  >
    {loading ? <LoaderCircle size={16} aria-hidden className="animate-spin" /> : icon}
    {children}
  </button>
);
