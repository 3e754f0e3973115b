import type { ReactNode } from 'react';

type Props = { label: string; hint: string; children: ReactNode };

/** A setting with controls of its own. */
export const SettingLine = ({ label, hint, children }: Props) => (
  <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2 border-b px-5 py-4 last:border-b-0">
    <div className="min-w-0 flex-1 basis-60">
      <div className="font-medium text-neutral-900">{label}</div>
      <div className="text-[13px] text-neutral-500">{hint}</div>
    </div>
    <div className="flex flex-wrap items-center gap-2">{children}</div>
  </div>
);
