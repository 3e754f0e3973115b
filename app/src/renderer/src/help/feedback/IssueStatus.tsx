import type { FeedbackIssue } from '@morvela/contract/feedback';
import { StatusPill } from '@morvela/ui';
import { CircleCheck, Clock } from 'lucide-react';
import { formatDateOnly } from '../../formatters/dates.ts';
import { helpTexts } from '../../locales/enHelp.ts';

export const IssueStatusBadge = ({ isResolved }: Pick<FeedbackIssue, 'isResolved'>) => {
  const { t } = helpTexts;
  return isResolved ? (
    <StatusPill status="success" className="shrink-0">
      <CircleCheck size={12} aria-hidden />
      {t('feedback.myIssues.resolved')}
    </StatusPill>
  ) : (
    <StatusPill status="warning" className="shrink-0">
      <Clock size={12} aria-hidden />
      {t('feedback.myIssues.open')}
    </StatusPill>
  );
};

export const issueDates = ({ createdAt, isResolved, resolvedAt }: FeedbackIssue) => {
  const { t } = helpTexts;
  const reported = t('feedback.myIssues.reportedOn', { date: formatDateOnly(createdAt) });
  if (!isResolved) return reported;
  return `${reported} · ${t('feedback.myIssues.resolvedOn', { date: formatDateOnly(resolvedAt) })}`;
};
