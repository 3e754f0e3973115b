import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { useToast } from '../../notices/useToast.ts';
import { useSyncComplianceCalendarMutation } from '../tasksApi.ts';

/** Makes tasks of the compliance calendar's coming deadlines, and says what came of it. */
export const useSyncCalendar = () => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const [syncCalendar, { isLoading }] = useSyncComplianceCalendarMutation();

  const handleSyncCalendar = async () => {
    const { data: result } = await syncCalendar();
    if (!result) return;
    const { message, summary } = result;
    if (summary.no_calendar) toast.warning(message || t('triage.sync.noCalendar'));
    else if (summary.errors > 0) {
      toast.warning(
        message || t('triage.sync.errors', 'Some deadlines could not be synced. Please try again later.'),
      );
    } else if (summary.tasks_created === 0) toast.info(message || t('triage.sync.alreadySynced'));
    else toast.success(message || t('triage.sync.created', { count: summary.tasks_created }));
  };
  return { handleSyncCalendar, isSyncing: isLoading };
};
