import type { ReactNode } from 'react';

type Props = { title: ReactNode; description?: ReactNode; variant?: 'page' | 'section' };

/** The heading of a page, or of a section on it. */
export const SectionTitle = ({ title, description, variant = 'page' }: Props) => {
  const Heading = variant === 'page' ? 'h1' : 'h2';
  return (
    <div className="grid gap-1">
      <Heading className="m-0 text-xl font-semibold text-neutral-900">{title}</Heading>
      {description && (
        <p className={`m-0 text-neutral-500 ${variant === 'page' ? 'text-sm' : 'text-[13px]'}`}>
          {description}
        </p>
      )}
    </div>
  );
};
