import { StyleProvider } from '@ant-design/cssinjs';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';
import { morvelaTheme } from './morvelaTheme.ts';

/** Puts the kit's theme into force for every control inside it. */
export function ThemeProvider({ children }: { children: ReactNode }) {
  return (
    // In a layer of their own, the control kit's styles give way to any class that a caller sets.
    <StyleProvider layer>
      <ConfigProvider theme={morvelaTheme}>{children}</ConfigProvider>
    </StyleProvider>
  );
}
