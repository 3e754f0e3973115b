export const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Like "04:59". An hour is 60 minutes. */
export const formatMinutesAndSeconds = (seconds: number) =>
  `${twoDigits(Math.floor(seconds / 60))}:${twoDigits(seconds % 60)}`;
