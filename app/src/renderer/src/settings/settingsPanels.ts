import { type Permission, PERMISSIONS } from '@morvela/contract/permissions';
import { Bell, CreditCard, House, type LucideIcon, Plug, Receipt, ShieldCheck } from 'lucide-react';
import type { ComponentType } from 'react';
import { IcaiCatalogueSection } from '../finances/feeCatalogue/IcaiCatalogueSection.tsx';
import { InvoiceSettingsPanel } from '../finances/invoiceSettings/InvoiceSettingsPanel.tsx';
import type { enSettings } from '../locales/enSettings.ts';
import { FirmProfilePanel } from './firm/FirmProfilePanel.tsx';
import { IntegrationsPanel } from './integrations/IntegrationsPanel.tsx';
import { NotificationsPanel } from './notifications/NotificationsPanel.tsx';
import { RolesPanel } from './roles/RolesPanel.tsx';
import { TaskDefaultsPanel } from './taskDefaults/TaskDefaultsPanel.tsx';

/** The menu's headings, in order. */
export const PANEL_GROUPS = ['firmGroup', 'integrationsGroup', 'personalGroup'] as const;

export type SettingsPanel = {
  /** Links from other screens name the panel by it. */
  key: string;
  view: ComponentType;
  /** All of these rights open it. */
  opensTo: readonly Permission[] | 'everybody';
  /** Without one, the panel opens only where a link asks for it. */
  menu?: {
    group: (typeof PANEL_GROUPS)[number];
    label: keyof (typeof enSettings)['menu'];
    icon: LucideIcon;
  };
  /** Stays while another panel shows, with what was typed into it. Others begin anew each time. */
  isKept?: boolean;
};

const FIRM = [PERMISSIONS.SETTINGS_VIEW];

/** Every panel of the settings, in the order of the menu. */
export const settingsPanels: readonly SettingsPanel[] = [
  {
    key: 'firm',
    view: FirmProfilePanel,
    opensTo: FIRM,
    menu: { group: 'firmGroup', label: 'firmProfile', icon: House },
    isKept: true,
  },
  {
    key: 'rate-card',
    view: IcaiCatalogueSection,
    opensTo: FIRM,
    menu: { group: 'firmGroup', label: 'rateCard', icon: Receipt },
  },
  {
    key: 'invoice',
    view: InvoiceSettingsPanel,
    opensTo: FIRM,
    menu: { group: 'firmGroup', label: 'invoiceSettings', icon: CreditCard },
    isKept: true,
  },
  {
    key: 'roles',
    view: RolesPanel,
    opensTo: [...FIRM, PERMISSIONS.SETTINGS_ROLES_MANAGE],
    menu: { group: 'firmGroup', label: 'rolesPermissions', icon: ShieldCheck },
  },
  {
    key: 'integrations',
    view: IntegrationsPanel,
    opensTo: FIRM,
    menu: { group: 'integrationsGroup', label: 'integrations', icon: Plug },
    isKept: true,
  },
  {
    key: 'notifications',
    view: NotificationsPanel,
    opensTo: 'everybody',
    menu: { group: 'personalGroup', label: 'notifications', icon: Bell },
  },
  { key: 'tasks', view: TaskDefaultsPanel, opensTo: FIRM, isKept: true },
];
