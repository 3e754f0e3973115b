const MAX_RINGED_HUDDLES = 50;

let ids: string[] = [];

const forget = (id: string) => {
  ids = ids.filter(held => held !== id);
};

/** The calls that rang in this window and were neither answered nor declined: if one ends, it was missed. */
export const ringedHuddles = {
  remember: (id: string) => {
    if (!ids.includes(id)) ids = [...ids, id].slice(-MAX_RINGED_HUDDLES);
  },
  forget,
  /** Whether it had rung. True only once. */
  take: (id: string): boolean => {
    const hadRung = ids.includes(id);
    forget(id);
    return hadRung;
  },
  reset: () => {
    ids = [];
  },
};
