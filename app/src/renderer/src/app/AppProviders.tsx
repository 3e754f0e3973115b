import { ThemeProvider } from '@morvela/ui';
import { ConfigProvider } from 'antd';
import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { ConfirmDialogHost } from './ConfirmDialogHost.tsx';
import { MODAL_THEME } from './modalTheme.ts';
import { store } from './store.ts';

export function AppProviders({ children }: { children: ReactNode }) {
  return (
    <Provider store={store}>
      <ThemeProvider>
        <ConfigProvider theme={MODAL_THEME}>
          {children}
          <ConfirmDialogHost />
        </ConfigProvider>
      </ThemeProvider>
    </Provider>
  );
}
