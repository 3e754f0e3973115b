export type Measure = () => Promise<number>;

/** Medians of both sides, and of the ratios of the pairs, which a machine that is busy at times disturbs least. */
export type Comparison = { ours: number; reference: number; ratio: number };

const WARM_UPS = 3;

/** Takes both in turn, each first as often as the other. The first runs don't count. */
export const compare = async (ours: Measure, reference: Measure, pairs = 15): Promise<Comparison> => {
  const taken: Comparison[] = [];
  for (let round = -WARM_UPS; round < pairs; round++) {
    const pair = { ours: 0, reference: 0 };
    const sides = [
      ['ours', ours],
      ['reference', reference],
    ] as const;
    for (const [side, measure] of round % 2 === 0 ? sides : sides.toReversed()) pair[side] = await measure();
    if (round >= 0) taken.push({ ...pair, ratio: pair.ours / pair.reference });
  }
  return {
    ours: median(taken.map(pair => pair.ours)),
    reference: median(taken.map(pair => pair.reference)),
    ratio: median(taken.map(pair => pair.ratio)),
  };
};

export const median = (values: number[]) => quantile(values, 0.5);

export const quantile = (values: number[], part: number) =>
  values.toSorted((a, b) => a - b)[Math.floor((values.length - 1) * part)] ?? Number.NaN;

/** The milliseconds that something takes. */
export const timed = async (action: () => Promise<unknown>) => {
  const start = performance.now();
  await action();
  return performance.now() - start;
};
