export const countBadge = (count: number) =>
  count > 0 ? <span className="nav-badge">{count}</span> : undefined;
