/** Names the fields of a `fieldset`. */
export const FormLegend = ({ children }: { children: string }) => (
  <legend className="mb-2 text-xs font-semibold tracking-wide text-neutral-600 uppercase">{children}</legend>
);
