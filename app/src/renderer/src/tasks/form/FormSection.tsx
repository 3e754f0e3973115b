import type { ReactNode } from 'react';

export const FormSection = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-2">
    <h3 className="text-xs font-semibold tracking-wide text-neutral-600 uppercase">{title}</h3>
    {children}
  </section>
);
