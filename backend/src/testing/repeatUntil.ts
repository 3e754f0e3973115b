/** Does the same over and over until something has happened. */
export const repeatUntil = async (happens: Promise<unknown>, act: () => Promise<unknown>) => {
  const state = { isOver: false };
  const end = () => (state.isOver = true);
  happens.then(end, end);
  while (!state.isOver) await act();
  await happens;
};
