import type { ComponentProps, ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type CardProps = Omit<ComponentProps<'div'>, 'title'> & {
  title?: ReactNode;
  /** Stands at the other end of the title's line. */
  extra?: ReactNode;
  classNames?: { header?: string; body?: string };
};

/** Looks like the control kit's card, which brings tabs and menus along. */
export function Card({ title, extra, className, classNames, children, ...rest }: CardProps) {
  return (
    <div
      {...rest}
      className={cn(
        'rounded-lg border border-border-default bg-surface-card text-[14px] leading-[calc(22/14)] shadow-sm',
        className,
      )}
    >
      {(title || extra) && (
        <div className={cn('flex items-center gap-2 border-b px-5 py-4', classNames?.header)}>
          <div className="min-w-0 flex-1 truncate text-md font-semibold">{title}</div>
          {extra}
        </div>
      )}
      <div className={cn('p-5', classNames?.body)}>{children}</div>
    </div>
  );
}
