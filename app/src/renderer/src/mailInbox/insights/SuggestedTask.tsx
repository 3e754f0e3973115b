import { Button, Checkbox, Input, Select } from '@morvela/ui';
import { type ReactNode, useId } from 'react';
import { componentsTexts } from '../../locales/enComponents.ts';
import { riskCards } from './insightCards.ts';

const CATEGORY_OPTIONS = [
  { value: 'GST', label: 'GST' },
  { value: 'INCOME_TAX', label: 'Income Tax' },
  { value: 'TDS', label: 'TDS' },
  { value: 'MCA', label: 'MCA' },
  { value: 'NOTICE', label: 'Notice' },
  { value: 'LABOUR', label: 'Labour' },
  { value: 'OTHER', label: 'Other' },
];
const PRIORITY_OPTIONS = Object.values(riskCards).map(({ label }) => ({ value: label, label }));

/** What somebody set in place of the proposal. */
export type TaskChoice = { category?: string; priority?: string };

type Props = {
  title: string;
  category: string;
  priority: string;
  onChoose: (choice: TaskChoice) => void;
  /** Without it nobody may make tasks here. */
  onConvert?: () => void;
  isConvertDisabled: boolean;
  onIgnore: () => void;
};

/** The task that a mail could become, as the language model proposes it. */
export const SuggestedTask = ({
  title,
  category,
  priority,
  onChoose,
  onConvert,
  isConvertDisabled,
  onIgnore,
}: Props) => {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} className="flex flex-col gap-3 rounded-lg border px-4 py-3">
      <h3 id={headingId} className="text-sm font-semibold text-neutral-900">
        Suggested Task
      </h3>
      <div className="flex">
        <Labelled label="Task Title">{id => <Input id={id} readOnly value={title} title={title} />}</Labelled>
      </div>
      <div className="flex flex-wrap gap-3">
        <Labelled label="Category">
          {id => (
            <Select
              id={id}
              className="w-full"
              value={category}
              options={CATEGORY_OPTIONS}
              onChange={chosen => onChoose({ category: chosen })}
            />
          )}
        </Labelled>
        <Labelled label="Priority">
          {id => (
            <Select
              id={id}
              className="w-full"
              value={priority}
              options={PRIORITY_OPTIONS}
              onChange={chosen => onChoose({ priority: chosen })}
            />
          )}
        </Labelled>
      </div>
      <div className="flex flex-wrap gap-2">
        {onConvert && (
          <>
            <Button variant="primary" disabled={isConvertDisabled} onClick={onConvert}>
              Convert to Task
            </Button>
            <Button disabled={isConvertDisabled} onClick={onConvert}>
              Edit
            </Button>
          </>
        )}
        <Button danger onClick={onIgnore}>
          {componentsTexts.t('emailViewer.ignore')}
        </Button>
      </div>
      <div className="border-t pt-3">
        {/* Shown for what is to come: no rule makes tasks by itself yet. */}
        <Checkbox disabled>Auto-convert similar messages to tasks</Checkbox>
        <p className="mt-1 text-xs text-neutral-500">
          Coming soon: AI will automatically create tasks from WhatsApp/Email messages flagged as GST
          compliance queries
        </p>
      </div>
    </section>
  );
};

const Labelled = ({ label, children }: { label: string; children: (id: string) => ReactNode }) => {
  const id = useId();
  return (
    <div className="flex min-w-0 flex-[1_1_140px] flex-col gap-1">
      <label htmlFor={id} className="text-xs font-medium text-neutral-600">
        {label}
      </label>
      {children(id)}
    </div>
  );
};
