import type { ReactNode } from 'react';

type Props = { icon: ReactNode; title: string; description: string; children?: ReactNode };

/** A line of the feedback section: what it is about, and at its end what can be done. */
export const FeedbackRow = ({ icon, title, description, children }: Props) => (
  <div className="flex items-center gap-3 border-t px-5 py-4">
    <span className="shrink-0 [&>svg]:size-5">{icon}</span>
    <div className="min-w-0 flex-1">
      <h3 className="m-0 text-sm font-semibold text-neutral-900">{title}</h3>
      <p className="m-0 truncate text-[13px] text-neutral-600" title={description}>
        {description}
      </p>
    </div>
    {children}
  </div>
);
