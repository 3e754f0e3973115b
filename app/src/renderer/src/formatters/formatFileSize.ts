const UNITS = ['B', 'KB', 'MB', 'GB'];

/** Like "500 B", "1.5 KB" or "12 MB"; empty without a size. */
export const formatFileSize = (bytes?: number | null): string => {
  if (!bytes || bytes < 0) return '';
  let value = bytes;
  let unit = 0;
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit += 1;
  }
  return `${value.toFixed(unit > 0 && value < 10 ? 1 : 0)} ${UNITS[unit]}`;
};
