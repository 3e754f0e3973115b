import { ChevronDown, ChevronRight } from 'lucide-react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskGroupRow } from './groupTasks.ts';

type Props = { group: TaskGroupRow['groupHeader']; onToggle: (key: string) => void };

export const GroupHeader = ({ group, onToggle }: Props) => {
  const { t } = taskTriageTexts;
  const Chevron = group.collapsed ? ChevronRight : ChevronDown;
  return (
    <button
      type="button"
      aria-expanded={!group.collapsed}
      onClick={event => {
        // The row toggles as well.
        event.stopPropagation();
        onToggle(group.key);
      }}
      className="sticky left-3 inline-flex max-w-xl cursor-pointer items-center gap-2 rounded text-left focus-visible:outline-2 focus-visible:outline-primary-600"
    >
      <Chevron size={15} aria-hidden className="shrink-0 text-neutral-500" />
      <span className="min-w-0 truncate font-semibold text-neutral-900">{group.label}</span>
      <span className="shrink-0 text-xs text-neutral-500">
        {t('triage.quickFilters.groupTasks', { count: group.count })}
      </span>
    </button>
  );
};
