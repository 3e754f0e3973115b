import { Layout, type LayoutProps, type SiderProps } from 'antd';
import { cn } from '../theme/cn.ts';
import { morvelaLayout } from '../theme/morvelaLayout.ts';

const Sider = ({ className, ...rest }: SiderProps) => (
  <Layout.Sider
    width={morvelaLayout.sidebarWidth}
    collapsedWidth={morvelaLayout.sidebarCollapsedWidth}
    theme="light"
    {...rest}
    className={cn('border-r border-border-default bg-surface-card shadow-sm', className)}
  />
);

const Header = ({ className, ...rest }: LayoutProps) => (
  <Layout.Header
    {...rest}
    className={cn(
      'flex h-topbar-height items-center border-b border-border-default bg-surface-overlay px-6 shadow-sm',
      className,
    )}
  />
);

const Content = ({ className, ...rest }: LayoutProps) => (
  <Layout.Content
    {...rest}
    className={cn('flex min-h-0 flex-1 flex-col overflow-y-auto p-content-padding', className)}
  />
);

export const BaseLayout = /* @__PURE__ */ Object.assign(
  ({ className, ...rest }: LayoutProps) => (
    <Layout {...rest} className={cn('min-h-screen bg-surface-page', className)} />
  ),
  { Sider, Header, Content },
);
