import type { ReactNode } from 'react';
import { Provider } from 'react-redux';
import { ConfirmDialogHost } from '../notices/ConfirmDialogHost.tsx';
import { store } from '../store/store.ts';

export const AppProviders = ({ children }: { children: ReactNode }) => (
  <Provider store={store}>
    {children}
    <ConfirmDialogHost />
  </Provider>
);
