import { Drawer } from 'antd';
import type { ReactNode } from 'react';
import { morvelaLayout } from '../theme/morvelaLayout.ts';
import { ThemeProvider } from '../theme/ThemeProvider.tsx';

type Props = { open: boolean; onClose: () => void; children: ReactNode };

/** Where the sidebar stands in a narrow window. */
export const SidebarDrawer = ({ open, onClose, children }: Props) => (
  <ThemeProvider>
    <Drawer
      rootClassName="morvela-shell__drawer"
      placement="left"
      size={morvelaLayout.shellDrawerWidth}
      closable={false}
      open={open}
      onClose={onClose}
    >
      {children}
    </Drawer>
  </ThemeProvider>
);
