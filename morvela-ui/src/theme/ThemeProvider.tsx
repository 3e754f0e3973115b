import { StyleProvider } from '@ant-design/cssinjs';
import { ConfigProvider, type ThemeConfig } from 'antd';
import type { ReactNode } from 'react';
import { morvelaTheme } from './morvelaTheme.ts';

const theme: ThemeConfig = {
  ...morvelaTheme,
  hashed: false,
  cssVar: { key: 'morvela' },
  // A build with the `readyStyles` plugin has written the control kit's styles beforehand.
  zeroRuntime: import.meta.env.READY_STYLES === true,
};

/** Puts the kit's theme into force for every control inside it. */
export function ThemeProvider({ children }: { children: ReactNode }) {
  return (
    // In a layer of their own, the control kit's styles give way to any class that a caller sets.
    <StyleProvider layer>
      <ConfigProvider theme={theme}>{children}</ConfigProvider>
    </StyleProvider>
  );
}
