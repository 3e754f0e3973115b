import { palette } from './tokens.ts';

export const morvelaColors = {
  primary: palette.primary[600],
  success: palette.success[600],
  warning: palette.warning[600],
  danger: palette.danger[400],
  info: palette.info[600],
  text: palette.neutral[900],
  muted: palette.neutral[600],
  soft: palette.neutral[500],
  page: palette.surface.page,
  card: palette.surface.card,
  border: palette.border.default,
} as const;
