/** Demo data tells of the last days, whenever it is added. */
export const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000);

export const daysAgo = (days: number) => minutesAgo(days * 24 * 60);
