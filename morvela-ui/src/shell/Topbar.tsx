import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { getInitials } from './getInitials.ts';

export type ShellUser = {
  name: string;
  email?: string;
  role?: string;
  avatar?: ReactNode;
  compact?: boolean;
};

export type TopbarProps = {
  appName: string;
  title?: ReactNode;
  actions?: ReactNode;
  leading?: ReactNode;
  user?: ShellUser;
};

const UserPill = ({ name, email, role, avatar, compact = false }: ShellUser) => {
  const meta = email || role;
  return (
    <div className={cn('morvela-shell__user-pill', compact && 'is-compact')}>
      <div className="morvela-shell__user-avatar">{avatar ?? getInitials(name)}</div>
      {!compact && (
        <div className="morvela-shell__user-copy">
          <div className="morvela-shell__user-name">{name}</div>
          {meta && <div className="morvela-shell__user-meta">{meta}</div>}
        </div>
      )}
    </div>
  );
};

export function Topbar({ appName, title, actions, leading, user }: TopbarProps) {
  return (
    <header className="morvela-shell__topbar">
      <div className="morvela-shell__topbar-main">
        {leading && <div className="morvela-shell__topbar-leading">{leading}</div>}
        <div className="morvela-shell__topbar-copy">
          <div className="morvela-shell__topbar-title">{title ?? appName}</div>
        </div>
      </div>
      <div className="morvela-shell__topbar-side">
        {actions && <div className="morvela-shell__topbar-actions">{actions}</div>}
        {user && <UserPill {...user} />}
      </div>
    </header>
  );
}
