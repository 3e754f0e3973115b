type Props = { name?: string | null; subtitle?: string | null; fallback?: string };

/** Somebody in a table, over what tells them apart: their department, company or e-mail. */
export const EmployeeCell = ({ name, subtitle, fallback = '—' }: Props) => (
  <div className="max-w-60 min-w-32">
    <div title={name ?? undefined} className="truncate font-medium text-neutral-900">
      {name || fallback}
    </div>
    {subtitle && (
      <div title={subtitle} className="truncate text-xs text-neutral-500">
        {subtitle}
      </div>
    )}
  </div>
);
