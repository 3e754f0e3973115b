import { cn } from '@morvela/ui';
import type { ReactNode } from 'react';

const TONES = {
  primary: 'border-primary-600 bg-primary-50 text-primary-700',
  indigo: 'border-accent-indigo bg-accent-indigo/10 text-accent-indigo',
  neutral: 'border-neutral-400 bg-neutral-100 text-neutral-900',
} as const;

type Props = {
  value: boolean;
  onChange: (value: boolean) => void;
  yesLabel: string;
  noLabel: string;
  yesIcon: ReactNode;
  noIcon: ReactNode;
  tone?: 'primary' | 'indigo';
};

/** Two buttons, one of which is chosen. */
export const SegmentedBoolean = ({
  value,
  onChange,
  yesLabel,
  noLabel,
  yesIcon,
  noIcon,
  tone = 'primary',
}: Props) => (
  <div className="grid grid-cols-2 gap-2">
    <Choice isChosen={!value} tone="neutral" icon={noIcon} label={noLabel} onClick={() => onChange(false)} />
    <Choice isChosen={value} tone={tone} icon={yesIcon} label={yesLabel} onClick={() => onChange(true)} />
  </div>
);

type ChoiceProps = {
  isChosen: boolean;
  tone: keyof typeof TONES;
  icon: ReactNode;
  label: string;
  onClick: () => void;
};

const Choice = ({ isChosen, tone, icon, label, onClick }: ChoiceProps) => (
  <button
    type="button"
    aria-pressed={isChosen}
    onClick={onClick}
    className={cn(
      'flex h-9 cursor-pointer items-center justify-center gap-2 rounded-lg border px-3 text-[13px] font-medium transition-colors focus-visible:outline-2 focus-visible:outline-offset-1 focus-visible:outline-primary-600 [&>svg]:size-3.5',
      isChosen ? TONES[tone] : 'bg-surface-card text-neutral-500 hover:border-neutral-400',
    )}
  >
    {icon}
    {label}
  </button>
);
