import type { TaskSource } from '@morvela/contract/tasks';
import { ToolbarMenu, ToolbarMenuClearButton, ToolbarMenuItem, ToolbarMenuTrigger } from '@morvela/ui';
import { Zap } from 'lucide-react';
import { useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { isSourceGroupActive, SOURCE_GROUPS, toggleSourceGroup } from './taskFilters.ts';

type Props = { sourceFilter: TaskSource[]; onSourceFilterChange: (sources: TaskSource[]) => void };

export const SourceFilterMenu = ({ sourceFilter, onSourceFilterChange }: Props) => {
  const { t } = taskTriageTexts;
  const [open, setOpen] = useState(false);
  const activeCount = SOURCE_GROUPS.filter(group => isSourceGroupActive(group, sourceFilter)).length;
  const menu = (
    <div role="menu" aria-label={t('triage.quickFilters.label')} className="flex flex-col">
      {SOURCE_GROUPS.map(group => (
        <ToolbarMenuItem
          key={group.key}
          label={t(`triage.quickFilters.source.${group.key}`)}
          selected={isSourceGroupActive(group, sourceFilter)}
          onClick={() => onSourceFilterChange(toggleSourceGroup(group, sourceFilter))}
        />
      ))}
      {activeCount > 0 && (
        <ToolbarMenuClearButton
          label={t('triage.quickFilters.clear')}
          onClick={() => onSourceFilterChange([])}
        />
      )}
    </div>
  );
  return (
    <ToolbarMenu open={open} onOpenChange={setOpen} content={menu}>
      <ToolbarMenuTrigger
        icon={<Zap />}
        label={t('triage.quickFilters.label')}
        value={activeCount > 0 ? String(activeCount) : undefined}
        active={activeCount > 0}
        open={open}
      />
    </ToolbarMenu>
  );
};
