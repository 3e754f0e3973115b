import { Button } from '@morvela/ui';
import { Paperclip } from 'lucide-react';
import { useState } from 'react';
import { helpTexts } from '../../locales/enHelp.ts';
import { useGetMyIssuesQuery } from '../feedbackApi.ts';
import { issueDates, IssueStatusBadge } from './IssueStatus.tsx';
import { MyIssueDetailModal } from './MyIssueDetailModal.tsx';

const MY_ISSUES_LIMIT = 10;

export const MyIssuesList = () => {
  const { t } = helpTexts;
  const { data: issues, isError, refetch } = useGetMyIssuesQuery();
  const [openId, setOpenId] = useState<string>();
  if (!issues && !isError) return null;

  return (
    <div className="border-t px-5 py-4">
      <div className="flex items-baseline justify-between gap-3">
        <h3 className="m-0 text-xs font-semibold tracking-wide text-neutral-600 uppercase">
          {t('feedback.myIssues.title')}
        </h3>
        {Boolean(issues?.length) && (
          <span className="text-xs text-neutral-500">
            {t('feedback.myIssues.showingLatest', { count: MY_ISSUES_LIMIT })}
          </span>
        )}
      </div>
      {!issues && (
        <p role="alert" className="m-0 mt-2 flex items-center gap-2 text-[13px] text-neutral-600">
          {t('feedback.myIssues.loadError')}
          <Button variant="link" size="small" onClick={() => void refetch()}>
            {t('feedback.myIssues.tryAgain')}
          </Button>
        </p>
      )}
      {issues?.length === 0 && (
        <p className="m-0 mt-2 text-[13px] text-neutral-600">{t('feedback.myIssues.empty')}</p>
      )}
      <ul className="m-0 mt-2 grid list-none grid-cols-1 gap-2 p-0">
        {issues?.map(issue => (
          <li key={issue.id}>
            <button
              type="button"
              aria-label={`${t('feedback.myIssues.viewDetails')}: ${issue.title}`}
              className="flex w-full cursor-pointer items-center gap-3 rounded-lg border bg-transparent px-3 py-2.5 text-left hover:bg-neutral-50 focus-visible:outline-2 focus-visible:outline-primary-600"
              onClick={() => setOpenId(issue.id)}
            >
              <span className="grid min-w-0 flex-1 grid-cols-1">
                <span className="flex items-center gap-1.5 text-sm font-medium text-neutral-900">
                  <span className="truncate">{issue.title}</span>
                  {issue.hasScreenshot && (
                    <Paperclip
                      size={13}
                      aria-label={t('feedback.myIssues.hasScreenshot')}
                      className="shrink-0 text-neutral-500"
                    />
                  )}
                </span>
                <span className="truncate text-[13px] text-neutral-600">{issue.description}</span>
                <span className="text-xs text-neutral-500">{issueDates(issue)}</span>
              </span>
              <IssueStatusBadge isResolved={issue.isResolved} />
            </button>
          </li>
        ))}
      </ul>
      <MyIssueDetailModal id={openId} onClose={() => setOpenId(undefined)} />
    </div>
  );
};
