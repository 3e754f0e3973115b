/** How much of something a test does: in every run, and in `npm run soak`, which takes its time. */
export const often = <Value>(usual: Value, inSoak: Value) =>
  process.env.MORVELA_SOAK === 'on' ? inSoak : usual;
