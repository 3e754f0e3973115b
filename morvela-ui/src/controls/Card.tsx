import { Card as AntCard } from 'antd';
import type { ComponentProps } from 'react';
import { cn } from '../theme/cn.ts';

export type CardProps = ComponentProps<typeof AntCard>;

const withPadding =
  (given: CardProps['classNames']): CardProps['classNames'] =>
  info => {
    const own = typeof given === 'function' ? given(info) : given;
    return { ...own, header: cn('px-5 py-4', own?.header), body: cn('p-5', own?.body) };
  };

export function Card({ className, classNames, ...rest }: CardProps) {
  return (
    <AntCard
      {...rest}
      className={cn('rounded-lg border border-border-default shadow-sm', className)}
      classNames={withPadding(classNames)}
    />
  );
}
