/** In rupees, to the paisa. */
export const computeGst = (amount: number, ratePercent: number) => Math.round(amount * ratePercent) / 100;
