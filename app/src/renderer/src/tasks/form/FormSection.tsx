import type { ReactNode } from 'react';

export const FormSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-2">
    <h2 className="text-xs font-semibold tracking-wide text-neutral-600 uppercase">{title}</h2>
    {children}
  </section>
);
