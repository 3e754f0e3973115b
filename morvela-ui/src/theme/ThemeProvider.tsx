import { StyleProvider } from '@ant-design/cssinjs';
import { ConfigProvider, type ThemeConfig } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { morvelaTheme } from './morvelaTheme.ts';

const theme: ThemeConfig = {
  ...morvelaTheme,
  hashed: false,
  cssVar: { key: 'morvela' },
};

type Components = ThemeConfig['components'];

const themeWith = (components: Components): ThemeConfig =>
  components ? { ...theme, components: { ...theme.components, ...components } } : theme;

type Props = {
  /** What the application wants otherwise, by component. */
  components?: Components;
  children: ReactNode;
};

/** Puts the kit's theme into force for every control inside it. */
export function ThemeProvider({ components, children }: Props) {
  const ownTheme = useMemo(() => themeWith(components), [components]);
  return (
    // In a layer of their own, the control kit's styles give way to any class that a caller sets.
    <StyleProvider layer>
      <ConfigProvider theme={ownTheme}>{children}</ConfigProvider>
    </StyleProvider>
  );
}
