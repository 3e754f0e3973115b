import { PERMISSIONS } from '@morvela/contract/permissions';
import { Menu } from '@morvela/ui';
import { type Ref, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { mayLeave } from '../forms/leaving.ts';
import { settingsTexts } from '../locales/enSettings.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { PANEL_GROUPS, type SettingsPanel, settingsPanels } from './settingsPanels.ts';

/** The panel that a link asks for. */
const useAskedPanel = () => {
  const { state, search } = useLocation();
  const { panel } = (state ?? {}) as { panel?: string };
  return panel || new URLSearchParams(search).get('panel') || '';
};

export const SettingsPage = () => {
  const { t } = settingsTexts;
  const { has } = usePermissions();
  const asked = useAskedPanel();
  // A click in the menu holds until a link asks for something else.
  const [choice, setChoice] = useState({ asked, panel: asked });
  if (choice.asked !== asked) setChoice({ asked, panel: asked });

  const open = settingsPanels.filter(({ opensTo }) => opensTo === 'everybody' || opensTo.every(has));
  const wanted = choice.panel || 'firm';
  // Whoever sees no settings of the firm has their own, whatever they ask for.
  const isAnswered = has(PERMISSIONS.SETTINGS_VIEW) || open.some(({ key }) => key === wanted);
  const activePanel = isAnswered ? wanted : 'notifications';
  /** The panel that goes with what was typed into it. */
  const passing = useRef<HTMLDivElement>(null);
  const pick = async (panel: string) => {
    if (panel === activePanel || (passing.current && !(await mayLeave(passing.current)))) return;
    setChoice({ asked, panel });
  };
  return (
    <div className="-m-4 flex min-h-0 flex-1 md:-m-6">
      <nav className="w-[250px] shrink-0 overflow-y-auto border-r bg-surface-card py-4">
        <Menu
          mode="inline"
          selectedKeys={[activePanel]}
          onClick={({ key }) => void pick(key)}
          items={PANEL_GROUPS.map(group => ({
            type: 'group' as const,
            key: group,
            label: t(`menu.${group}`),
            children: open.flatMap(({ key, menu }) =>
              menu?.group === group
                ? [{ key, label: t(`menu.${menu.label}`), icon: <menu.icon size={16} /> }]
                : [],
            ),
          })).filter(({ children }) => children.length > 0)}
        />
      </nav>
      {open
        .filter(({ key, isKept }) => isKept || key === activePanel)
        .map(panel => (
          <PanelArea
            key={panel.key}
            ref={panel.isKept ? undefined : passing}
            panel={panel}
            isActive={panel.key === activePanel}
          />
        ))}
    </div>
  );
};

type AreaProps = { panel: SettingsPanel; isActive: boolean; ref?: Ref<HTMLDivElement> };

const PanelArea = ({ panel: { view: View }, isActive, ref }: AreaProps) => (
  <div ref={ref} hidden={!isActive} className="min-w-0 flex-1 overflow-y-auto">
    <div className="grid grid-cols-1 gap-5 p-4 md:p-6">
      <View />
    </div>
  </div>
);
