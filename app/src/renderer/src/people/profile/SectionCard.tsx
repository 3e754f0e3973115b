import { Card } from '@morvela/ui';
import type { ReactNode } from 'react';

export const SectionCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card classNames={{ body: 'p-4' }}>
    <h2 className="m-0 mb-3 text-xs font-semibold tracking-wide text-neutral-500 uppercase">{title}</h2>
    {children}
  </Card>
);

export type DetailRow = { label: string; value: string };

export const DetailRows = ({ rows }: { rows: readonly DetailRow[] }) => (
  <dl className="m-0 grid gap-2 text-[13px]">
    {rows.map(({ label, value }) => (
      <div key={label} className="flex items-baseline justify-between gap-4">
        <dt className="shrink-0 text-neutral-500">{label}</dt>
        <dd className="m-0 min-w-0 text-right font-medium wrap-anywhere text-neutral-900">{value}</dd>
      </div>
    ))}
  </dl>
);
