export { Button, variantMap, type ButtonProps, type ButtonVariant } from './controls/Button.tsx';
export { cn } from './theme/cn.ts';
export { morvelaColors } from './theme/morvelaColors.ts';
export { morvelaLayout } from './theme/morvelaLayout.ts';
export { morvelaTheme } from './theme/morvelaTheme.ts';
export { ThemeProvider } from './theme/ThemeProvider.tsx';
export * from './theme/tones.ts';
