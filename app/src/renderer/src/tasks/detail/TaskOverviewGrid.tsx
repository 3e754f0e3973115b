import { cn } from '@morvela/ui';
import { type ReactNode, useState } from 'react';
import { taskTriageTexts } from '../../locales/enTaskTriage.ts';
import type { TaskDetail, TaskOverviewRow } from '../taskRecords.ts';
import { linkAttachments } from './linkAttachments.tsx';
import { LinkButton } from './LinkButton.tsx';

const LONG_DESCRIPTION_CHARS = 280;

/** The header shows them already. */
const HIDDEN_LABELS: ReadonlySet<string> = new Set(['Task ID']);

const TONE_CLASS: Readonly<Record<NonNullable<TaskOverviewRow['tone']>, string>> = {
  default: 'text-neutral-900',
  danger: 'text-danger-500',
  success: 'text-success-600',
  primary: 'text-primary-700',
};

type Props = {
  detail: TaskDetail;
  /** Absent for a task without a client, and for whoever may not see clients. */
  onOpenClient?: () => void;
  onViewSource: () => void;
  onOpenAttachment: (url: string) => void;
};

export const TaskOverviewGrid = ({ detail, onOpenClient, onViewSource, onOpenAttachment }: Props) => {
  const rows = detail.overview.filter(({ label }) => !HIDDEN_LABELS.has(label));
  const description = rows.find(({ label }) => label === 'Description');
  const withLinks = (value: string) => linkAttachments(value, detail.attachments, onOpenAttachment);

  return (
    // The hairlines are the ground between the cells.
    <div className="grid grid-cols-3 gap-px overflow-hidden rounded-lg border bg-border-default">
      {rows
        .filter(row => row !== description)
        .map(({ label, value, tone = 'default' }) => (
          <Cell key={label} label={label}>
            {label === 'Client' ? (
              <LinkButton disabled={!onOpenClient} onClick={onOpenClient}>
                {value}
              </LinkButton>
            ) : (
              <span className={cn('whitespace-pre-line', TONE_CLASS[tone])}>{withLinks(value)}</span>
            )}
          </Cell>
        ))}
      {description && (
        <Cell label={description.label} className="col-span-3">
          <Description
            isLong={description.value.length > LONG_DESCRIPTION_CHARS}
            onViewSource={detail.sourceRef ? onViewSource : undefined}
          >
            {withLinks(description.value)}
          </Description>
        </Cell>
      )}
    </div>
  );
};

const Cell = ({ label, className, children }: { label: string; className?: string; children: ReactNode }) => (
  <div className={cn('min-w-0 bg-surface-card px-3 py-2.5 text-[13px] wrap-anywhere', className)}>
    <div className="mb-0.5 text-xs text-neutral-500">{label}</div>
    {children}
  </div>
);

type DescriptionProps = { isLong: boolean; onViewSource?: () => void; children: ReactNode };

const Description = ({ isLong, onViewSource, children }: DescriptionProps) => {
  const { t } = taskTriageTexts;
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <div
        className={cn('leading-5 whitespace-pre-line text-neutral-900', isLong && !isOpen && 'line-clamp-4')}
      >
        {children}
      </div>
      {(isLong || onViewSource) && (
        <div className="mt-1.5 flex gap-4">
          {isLong && (
            <LinkButton aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
              {isOpen ? t('detail.showLess', 'Show less') : t('detail.showMore', 'Show more')}
            </LinkButton>
          )}
          {onViewSource && <LinkButton onClick={onViewSource}>View source →</LinkButton>}
        </div>
      )}
    </>
  );
};
