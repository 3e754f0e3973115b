/** The place where a build could name its environment. It shows nothing in any of them. */
export const EnvBadge = (_props: { className?: string }) => null;
