import { cn } from '@morvela/ui';
import { type ReactNode, useId } from 'react';

type Props = {
  title?: ReactNode;
  subtitle?: ReactNode;
  /** Stands at the far end of the title's line, under it where there is no room. */
  action?: ReactNode;
  /** For content that draws its own edges. */
  isFlush?: boolean;
  children?: ReactNode;
};

/** A card of settings that belong together. */
export const SettingsSection = ({ title, subtitle, action, isFlush = false, children }: Props) => {
  const titleId = useId();
  return (
    <section aria-labelledby={title ? titleId : undefined} className="rounded-lg border bg-surface-card">
      {(title || subtitle || action) && (
        <div
          className={cn(
            'flex flex-wrap items-center justify-between gap-x-4 gap-y-3 rounded-t-lg border-b bg-surface-card px-5 py-4',
            // Whoever has changed something far down still sees the button that saves it.
            action && 'sticky top-0 z-10',
          )}
        >
          <div className="min-w-0">
            {title && (
              <h2 id={titleId} className="m-0 text-base font-semibold text-neutral-900">
                {title}
              </h2>
            )}
            {subtitle && <p className="m-0 text-[13px] text-neutral-500">{subtitle}</p>}
          </div>
          {action}
        </div>
      )}
      <div className={isFlush ? '' : 'p-5'}>{children}</div>
    </section>
  );
};
