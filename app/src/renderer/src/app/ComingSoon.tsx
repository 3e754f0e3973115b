/** Stands where a screen is still to come. */
export const ComingSoon = () => (
  <p className="p-6 text-base text-neutral-600">This screen is still to come.</p>
);
