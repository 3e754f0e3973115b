import type { TaskClientSuggestion } from '@morvela/contract/tasks';
import { Button } from '@morvela/ui';
import { UserRoundSearch } from 'lucide-react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import { useToast } from '../../notices/useToast.ts';
import { useGetTaskClientSuggestionsQuery, useLinkSuggestedClientMutation } from '../tasksApi.ts';

type Props = {
  taskId: string;
  storedSuggestions: readonly TaskClientSuggestion[] | undefined;
  canLink: boolean;
};

/** Clients that the AI proposes for a task without one. A person decides. */
export const ClientSuggestionStrip = ({ taskId, storedSuggestions, canLink }: Props) => {
  const { t } = taskTriageTexts;
  const toast = useToast();
  const { data: suggestions = [] } = useGetTaskClientSuggestionsQuery(taskId, {
    skip: !storedSuggestions?.length,
  });
  const [linkClient, { isLoading, originalArgs }] = useLinkSuggestedClientMutation();
  if (suggestions.length === 0) return null;

  const link = async ({ clientId, name }: TaskClientSuggestion) => {
    const { error } = await linkClient({ id: taskId, clientId });
    if (error) toast.error(t('detail.clientSuggestion.error'));
    else toast.success(t('detail.clientSuggestion.success', { name }));
  };

  return (
    <section className="rounded-lg border bg-surface-card px-4 py-3 shadow-sm">
      <h2 className="flex items-center gap-2 text-[13px] font-semibold text-neutral-900">
        <UserRoundSearch size={16} aria-hidden className="text-primary-600" />
        {t('detail.clientSuggestion.title')}
      </h2>
      <p className="mt-0.5 text-xs text-neutral-500">{t('detail.clientSuggestion.hint')}</p>
      <ul className="mt-2 divide-y">
        {suggestions.map(suggestion => (
          <li key={suggestion.clientId} className="flex items-center gap-3 py-2">
            <span className="min-w-0 flex-1">
              <span
                className="block truncate text-[13px] font-medium text-neutral-900"
                title={suggestion.name}
              >
                {suggestion.name}
              </span>
              {suggestion.reason && (
                <span className="block truncate text-xs text-neutral-500" title={suggestion.reason}>
                  {suggestion.reason}
                </span>
              )}
            </span>
            {canLink && (
              <Button
                size="small"
                disabled={isLoading}
                loading={isLoading && originalArgs?.clientId === suggestion.clientId}
                onClick={() => void link(suggestion)}
              >
                {t('detail.clientSuggestion.link')}
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
};
