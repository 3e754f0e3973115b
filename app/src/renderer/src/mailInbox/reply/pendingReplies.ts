type Reply = { body: string };

/** Those that the server's list does not hold yet. Of equal ones, the earlier are there first. */
export const pendingReplies = <Pending extends Reply>(
  server: readonly Reply[],
  pending: readonly Pending[],
): Pending[] => {
  const held = new Map<string, number>();
  for (const { body } of server) held.set(body.trim(), (held.get(body.trim()) ?? 0) + 1);
  return pending.filter(({ body }) => {
    const count = held.get(body.trim()) ?? 0;
    held.set(body.trim(), count - 1);
    return count <= 0;
  });
};
