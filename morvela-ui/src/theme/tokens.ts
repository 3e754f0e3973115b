// Every value of the kit's look, written once. Three readers publish them: `morvelaPreset` as class names and as
// custom properties, `morvelaTheme` to the control kit.

export const palette = {
  neutral: {
    50: '#f7f8fa',
    100: '#dadee6',
    200: '#a8b0bf',
    300: '#98a1b3',
    400: '#7a8499',
    500: '#606b80',
    600: '#475166',
    700: '#323b4d',
    900: '#1f2633',
  },
  primary: {
    50: '#ecfdf5',
    100: '#d1fae5',
    200: '#a7f3d0',
    300: '#6ee7b7',
    400: '#34d399',
    600: '#059669',
    700: '#047857',
    800: '#065f46',
  },
  success: { 400: '#22c55e', 600: '#16a34a' },
  warning: { 400: '#eab308', 600: '#ca8a04' },
  danger: { 400: '#ef4444', 500: '#dc2626', 600: '#b91c1c' },
  attention: { 50: '#fff7ed', 400: '#f97316', 500: '#b93c0b' },
  accent: { indigo: '#059669', purple: '#7c3aed', cyan: '#0c6a84' },
  info: { 600: '#059669' },
  priority: {
    'critical-600': '#ef4444',
    'high-600': '#f97316',
    'medium-600': '#eab308',
    'low-600': '#22c55e',
  },
  surface: { page: '#f7f8fa', card: '#ffffff', overlay: '#ffffff' },
  border: { default: '#dadee6', focus: '#059669' },
} as const;

export const fontFamily = "Inter, 'Inter Further', system-ui, -apple-system, 'Segoe UI', Roboto, sans-serif";

/** Pixels: size and line height. */
export const typeSizes = {
  xxs: [10, 14],
  xs: [11, 16],
  sm: [12, 18],
  base: [14, 22],
  md: [16, 24],
  lg: [18, 26],
  xl: [20, 28],
  '2xl': [24, 32],
  '3xl': [28, 36],
} as const;

/** Pixels. The class names take the same steps from Tailwind, whose spacing unit is 4 px as well. */
export const spacing = {
  1: 4,
  2: 8,
  3: 12,
  4: 16,
  5: 20,
  6: 24,
  8: 32,
  10: 40,
  12: 48,
  16: 64,
} as const;

export const radius = { sm: 2, md: 4, lg: 6, xl: 8, full: 9999 } as const;

export const shadow = {
  sm: '0 1px 4px rgba(96, 107, 128, 0.05)',
  md: '0 1px 5px rgba(96, 107, 128, 0.1)',
  lg: '0 4px 32px rgba(96, 107, 128, 0.2)',
} as const;

export const focusShadow = '0 1px 4px rgba(5, 150, 105, 0.20)';

export const sizing = {
  'input-height': 40,
  'button-height-md': 40,
  'sidebar-width': 220,
  'sidebar-collapsed-width': 64,
  'shell-drawer-width': 320,
  'topbar-height': 72,
  'content-padding': 24,
} as const;

export const duration = { fast: '150ms', normal: '250ms' } as const;

export const easing = { default: 'ease-in-out' } as const;
