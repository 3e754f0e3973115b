import type { FeedbackIssue } from '@morvela/contract/feedback';
import { Alert, Modal } from '@morvela/ui';
import { skipToken } from '@reduxjs/toolkit/query';
import { Bug } from 'lucide-react';
import { helpTexts } from '../../locales/enHelp.ts';
import { useGetMyIssueQuery } from '../feedbackApi.ts';
import { issueDates, IssueStatusBadge } from './IssueStatus.tsx';

type Props = { id: string | undefined; onClose: () => void };

export const MyIssueDetailModal = ({ id, onClose }: Props) => {
  const { t } = helpTexts;
  const { currentData: issue, isError } = useGetMyIssueQuery(id ?? skipToken);
  return (
    <Modal
      open={id !== undefined}
      onCancel={onClose}
      width={520}
      footer={null}
      destroyOnHidden
      title={
        <span className="flex items-center gap-2">
          <Bug size={18} className="text-primary-600" aria-hidden />
          {t('feedback.myIssues.detailTitle')}
        </span>
      }
    >
      {isError && <Alert type="error" message={t('feedback.myIssues.detailError')} />}
      {!isError && (issue ? <IssueDetails issue={issue} /> : '…')}
    </Modal>
  );
};

const IssueDetails = ({ issue }: { issue: FeedbackIssue }) => {
  const { t } = helpTexts;
  const { title, description, hasScreenshot, isResolved, screenshot } = issue;
  return (
    <div className="grid gap-4">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <p className="m-0 text-base font-semibold wrap-anywhere text-neutral-900">{title}</p>
          <p className="m-0 text-xs text-neutral-500">{issueDates(issue)}</p>
        </div>
        <IssueStatusBadge isResolved={isResolved} />
      </div>
      <section>
        <h3 className="m-0 mb-1 text-sm font-semibold">{t('feedback.myIssues.descriptionLabel')}</h3>
        <p className="m-0 max-h-40 overflow-y-auto text-[13px] wrap-anywhere whitespace-pre-wrap text-neutral-700 select-text">
          {description}
        </p>
      </section>
      {hasScreenshot && (
        <section>
          <h3 className="m-0 mb-1 text-sm font-semibold">{t('feedback.myIssues.screenshotLabel')}</h3>
          {screenshot?.url ? (
            <img
              src={screenshot.url}
              alt={screenshot.fileName}
              className="max-h-60 max-w-full rounded border object-contain"
            />
          ) : (
            <p className="m-0 text-[13px] text-neutral-600">{t('feedback.myIssues.screenshotUnavailable')}</p>
          )}
        </section>
      )}
    </div>
  );
};
