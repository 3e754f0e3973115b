import { ToolbarSelectMenu } from '@morvela/ui';
import { Layers } from 'lucide-react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskGroupBy } from '../../widgets/tableFiltersSlice.ts';
import { GROUP_BY_OPTIONS } from './taskFilters.ts';

type Props = { value: TaskGroupBy; onChange: (groupBy: TaskGroupBy) => void };

export const GroupByMenu = ({ value, onChange }: Props) => {
  const { t } = taskTriageTexts;
  return (
    <ToolbarSelectMenu
      icon={<Layers />}
      placeholder={t('triage.quickFilters.groupBy')}
      value={value === 'none' ? undefined : value}
      options={GROUP_BY_OPTIONS.map(key => ({ value: key, label: t(`triage.quickFilters.group.${key}`) }))}
      onChange={chosen => onChange((chosen ?? 'none') as TaskGroupBy)}
    />
  );
};
