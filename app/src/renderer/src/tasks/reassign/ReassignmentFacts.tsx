type Props = { facts: readonly (readonly [label: string, value: string])[] };

export const ReassignmentFacts = ({ facts }: Props) => (
  <dl className="grid gap-1.5 rounded-lg border bg-neutral-50 px-4 py-3 text-[13px]">
    {facts.map(([label, value]) => (
      <div key={label} className="flex gap-2">
        <dt className="shrink-0 text-neutral-500">{label}</dt>
        <dd className="min-w-0 font-medium wrap-anywhere text-neutral-900">{value}</dd>
      </div>
    ))}
  </dl>
);
