const NO_COLOR = '#9CA3AF';

type Props = { name?: string | null; colorHex?: string | null; code?: string; fallback?: string };

export const LeaveTypeCell = ({ name, colorHex, code, fallback = '—' }: Props) => (
  <span className="flex max-w-60 items-center gap-2">
    <span
      aria-hidden
      className="size-2 shrink-0 rounded-full"
      style={{ backgroundColor: colorHex || NO_COLOR }}
    />
    <span title={name ?? undefined} className="truncate">
      {name || fallback}
    </span>
    {code && <span className="shrink-0 text-xs text-neutral-500">{code}</span>}
  </span>
);
