/** Marks a task that two firms of the circle share. */
export const CircleSourceChip = ({ label }: { label: string }) => (
  <span className="inline-flex items-center gap-1 rounded-full border border-accent-indigo/20 bg-accent-indigo/10 px-2 py-px text-xs font-medium whitespace-nowrap text-accent-indigo">
    <svg
      viewBox="0 0 16 16"
      width={12}
      height={12}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.5}
      aria-hidden
    >
      <circle cx={8} cy={8} r={6.5} />
      <circle cx={8} cy={8} r={3.6} />
    </svg>
    {label}
  </span>
);
