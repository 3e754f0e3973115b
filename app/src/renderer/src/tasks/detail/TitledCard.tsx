import type { ReactNode } from 'react';

export const TitledCard = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="rounded-lg border bg-surface-card p-4 shadow-sm">
    <h2 className="mb-2.5 text-xs font-semibold tracking-wide text-neutral-600 uppercase">{title}</h2>
    {children}
  </section>
);
