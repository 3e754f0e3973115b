import type { ReactNode } from 'react';

export type ShellWorkspace = { title: ReactNode; subtitle?: ReactNode; meta?: ReactNode };

type SidebarWorkspaceProps = { workspace?: ShellWorkspace; collapsed?: boolean };

export function SidebarWorkspace({ workspace, collapsed = false }: SidebarWorkspaceProps) {
  if (!workspace || collapsed) return null;
  const { title, subtitle, meta } = workspace;
  return (
    <div className="morvela-shell__workspace">
      <div className="morvela-shell__workspace-copy">
        <div className="morvela-shell__workspace-title">{title}</div>
        {subtitle && <div className="morvela-shell__workspace-subtitle">{subtitle}</div>}
        {meta && <div className="morvela-shell__workspace-meta">{meta}</div>}
      </div>
    </div>
  );
}
