import type { ReactNode } from 'react';
import { WithOverlays } from '../controls/WithOverlays.tsx';
import { morvelaLayout } from '../theme/morvelaLayout.ts';

type Props = { open: boolean; onClose: () => void; children: ReactNode };

/** Where the sidebar stands in a narrow window. */
export const SidebarDrawer = ({ open, onClose, children }: Props) => (
  <WithOverlays>
    {({ Drawer }) => (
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
    )}
  </WithOverlays>
);
