export const IFSC_REGEX = /^[A-Z]{4}0[A-Z0-9]{6}$/;
export const BANK_ACCOUNT_REGEX = /^\d{9,18}$/;
export const MASKED_ACCOUNT_REGEX = /^X+\d{4}$/;
export const ISO_DATE_REGEX = /^\d{4}-\d{2}-\d{2}$/;

const SHOWN_DIGITS = 4;

/** "2021-04-01" as the portals write it: "01/04/2021". */
export const toPortalDate = (text: string) => {
  const [year, month, day] = text.split('-');
  return year && month && day ? `${day}/${month}/${year}` : text;
};

export const fromPortalDate = (text: string) => {
  const [, day, month, year] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(text.trim()) ?? [];
  return year ? `${year}-${month}-${day}` : text.trim().slice(0, 10);
};

/** Only the last digits of an account number are kept, as the portals show it. */
export const maskAccountNumber = (text: string) => text.slice(-SHOWN_DIGITS).padStart(text.length, 'X');

export const todayIso = (now = new Date()) =>
  new Date(now.getTime() - now.getTimezoneOffset() * 60_000).toISOString().slice(0, 10);

export const isPastOrTodayIsoDate = (text: string) =>
  ISO_DATE_REGEX.test(text) && !Number.isNaN(Date.parse(`${text}T00:00:00Z`)) && text <= todayIso();
