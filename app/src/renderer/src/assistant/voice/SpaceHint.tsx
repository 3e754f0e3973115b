/** "Hold [Space] to speak" and its like. */
export const SpaceHint = ({ before, after }: { before: string; after: string }) => (
  <span>
    {before} <kbd className="rounded border bg-neutral-50 px-1 font-sans text-xs text-neutral-700">Space</kbd>{' '}
    {after}
  </span>
);
