import { ThemeProvider } from '@morvela/ui';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';
import { MODAL_THEME } from './modalTheme.ts';

/** The kit's controls look like Morvela inside this. */
export const ControlKit = ({ children }: { children: ReactNode }) => (
  <ThemeProvider components={MODAL_THEME}>{children}</ThemeProvider>
);

// Toasts and notices stand outside the page's own tree.
ConfigProvider.config({ holderRender: children => <ControlKit>{children}</ControlKit> });
