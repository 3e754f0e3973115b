export { Button, variantMap, type ButtonProps, type ButtonVariant } from './Button.tsx';
export { cn } from './cn.ts';
export { morvelaColors } from './morvelaColors.ts';
export { morvelaLayout } from './morvelaLayout.ts';
export { morvelaTheme } from './morvelaTheme.ts';
export { ThemeProvider } from './ThemeProvider.tsx';
export * from './tones.ts';
