import { Button, Empty, ErrorState, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { Navigate, useLocation, useNavigate, useParams } from 'react-router';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { ApiError } from '../../requests/apiErrors.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { circleTaskPath } from '../../circle/outsourcedTask.ts';
import { useGetTaskQuery } from '../tasksApi.ts';
import { TaskPage } from './TaskPage.tsx';
import { UnsentComment } from './UnsentComment.tsx';

/** One task, and everything that can be done to it. */
export const TaskDetailPage = () => {
  const { id = '' } = useParams();
  // Open dialogs, errors and half-written comments belong to one task.
  return <TaskLoader key={id} id={id} />;
};

const useBackToTasks = () => {
  const navigate = useNavigate();
  const { fromView } = (useLocation().state ?? {}) as { fromView?: string };
  return ({ replace = false } = {}) =>
    void navigate(NAV_PATHS.taskTriage, { replace, state: fromView ? { fromView } : undefined });
};

const TaskLoader = ({ id }: { id: string }) => {
  const { t } = taskTriageTexts;
  const goBack = useBackToTasks();
  const [isDeleting, setIsDeleting] = useState(false);
  // The change comes back as news of a task that is no longer there: nobody should ask for it again.
  const { data: task, error, isLoading, refetch } = useGetTaskQuery(id, { skip: isDeleting });
  const [draft, setDraft] = useState('');
  const isGone = (error as ApiError | undefined)?.status === 404;

  if (isLoading) {
    return (
      <div className="flex flex-1 flex-col items-center justify-center gap-3 text-[13px] text-neutral-500">
        <Spinner size="large" />
        {t('detail.loading')}
      </div>
    );
  }
  if (!task || isGone) {
    return (
      <div className="flex flex-1 flex-col items-center justify-center">
        {error ? (
          <ErrorState
            title={t('detail.notFound')}
            retryLabel={t('detail.retry')}
            onRetry={() => void refetch()}
          />
        ) : (
          <Empty description={t('detail.notFound')} />
        )}
        {draft !== '' && <UnsentComment text={draft} />}
        <Button variant="link" onClick={() => goBack()}>
          {t('detail.backToTriage')}
        </Button>
      </div>
    );
  }
  if (task.circle) return <Navigate replace to={circleTaskPath(task.circle.requirementId)} />;
  return (
    <TaskPage
      task={task}
      reload={refetch}
      isOutdated={error !== undefined}
      draft={draft}
      onDraftLeft={setDraft}
      goBack={goBack}
      isDeleting={isDeleting}
      onDeletingChange={setIsDeleting}
    />
  );
};
