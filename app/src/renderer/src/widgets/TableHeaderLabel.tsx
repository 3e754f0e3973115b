/** A column's title in a table's header. */
export const TableHeaderLabel = ({ children }: { children: string }) => (
  <span className="text-xs font-semibold tracking-wider text-neutral-500 uppercase">{children}</span>
);
