import type { ComponentProps, ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { riskConfig, type RiskLevel } from '../theme/tones.ts';

export type RiskScoreProps = Omit<ComponentProps<'span'>, 'children'> & {
  level: RiskLevel;
  value: ReactNode;
};

export function RiskScore({ level, value, className, ...rest }: RiskScoreProps) {
  const look = riskConfig[level];
  return (
    <span
      {...rest}
      className={cn(
        'inline-flex items-center gap-1.5 rounded-full px-2 py-0.5 text-xs font-semibold whitespace-nowrap',
        look.chip,
        className,
      )}
    >
      <span className={cn('size-1.5 shrink-0 rounded-full', look.dot)} />
      {value}
    </span>
  );
}
