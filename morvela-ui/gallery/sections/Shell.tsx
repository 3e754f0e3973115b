import CircleHelp from 'lucide-react/icons/circle-question-mark';
import LayoutGrid from 'lucide-react/icons/layout-grid';
import Mail from 'lucide-react/icons/mail';
import Users from 'lucide-react/icons/users';
import { useState } from 'react';
import { AppShell, type AppShellProps, type NavSection } from '../../src/index.ts';
import { Sample, Specimen } from '../Specimen.tsx';

const navSections: NavSection[] = [
  {
    key: 'main',
    label: 'Main',
    items: [
      { key: 'dashboard', label: 'Dashboard', href: '/', icon: <LayoutGrid size={16} /> },
      { key: 'inbox', label: 'Inbox', href: '/inbox', icon: <Mail size={16} />, badge: 12 },
      {
        key: 'clients',
        label: 'Clients',
        href: '/clients',
        icon: <Users size={16} />,
        children: [
          { key: 'all', label: 'All clients', href: '/clients' },
          { key: 'portals', label: 'Portal logins', href: '/clients/portals' },
        ],
      },
    ],
  },
  {
    key: 'more',
    label: 'Collapsible',
    collapsible: true,
    items: [
      {
        key: 'help',
        label: 'A label that is too long',
        href: '/help',
        icon: <CircleHelp size={16} />,
        badge: '3',
      },
      { key: 'off', label: 'Disabled', href: '/off', icon: <CircleHelp size={16} />, disabled: true },
    ],
  },
];

const Framed = (look: Partial<AppShellProps>) => {
  const [path, setPath] = useState('/clients/portals');
  return (
    <div className="overflow-hidden rounded-lg border [&_.morvela-shell,&_.morvela-shell\_\_layout,&_.morvela-shell\_\_sidebar]:h-[560px]">
      <AppShell
        appName="Morvela"
        navSections={navSections}
        currentPath={path}
        onNavigate={setPath}
        bottomActions={[{ key: 'help', label: 'Help', icon: <CircleHelp size={18} /> }]}
        user={{ name: 'Asha Rao', email: 'asha@example.org' }}
        {...look}
      >
        {path}
      </AppShell>
    </div>
  );
};

const Shell = () => (
  <Specimen name="AppShell" stacked>
    <Sample name="workspace">
      <Framed workspace={{ title: 'Rao & Partners', subtitle: 'Pune', meta: '12 people' }} />
    </Sample>
    <Sample name="collapsed, compact user">
      <Framed collapsed user={{ name: 'Asha Rao', compact: true }} topbarTitle="topbarTitle" />
    </Sample>
  </Specimen>
);

export default Shell;
