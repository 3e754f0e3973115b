// The colours with which the kit's components show a state: class names by tone.

export type StatusTone =
  | 'success'
  | 'warning'
  | 'danger'
  | 'attention'
  | 'neutral'
  | 'primary'
  | 'purple'
  | 'cyan'
  | 'indigo';
export type PriorityLevel = 'critical' | 'high' | 'medium' | 'low';
export type AiIntent = 'critical' | 'high' | 'medium' | 'success' | 'primary' | 'neutral';
export type RiskLevel = 'high' | 'med' | 'low';
export type MessageSourceKind =
  | 'whatsapp'
  | 'email'
  | 'circular'
  | 'dm'
  | 'calendar'
  | 'notice'
  | 'manual'
  | 'system';

/** Status pills: background, text and border. */
export const statusColors: Readonly<Record<StatusTone, string>> = {
  success: 'bg-success-400/10 text-success-600 border-success-400/30',
  warning: 'bg-warning-400/10 text-warning-600 border-warning-400/30',
  danger: 'bg-danger-400/10 text-danger-400 border-danger-400/30',
  attention: 'bg-attention-50 text-attention-500 border-attention-400/30',
  neutral: 'bg-neutral-50 text-neutral-600 border-border-default',
  primary: 'bg-primary-50 text-primary-600 border-primary-600/20',
  purple: 'bg-accent-purple/10 text-accent-purple border-accent-purple/20',
  cyan: 'bg-accent-cyan/10 text-accent-cyan border-accent-cyan/20',
  indigo: 'bg-accent-indigo/10 text-accent-indigo border-accent-indigo/20',
};

/** Status pills: the leading dot. */
export const dotColors: Readonly<Record<StatusTone, string>> = {
  success: 'bg-success-400',
  warning: 'bg-warning-400',
  danger: 'bg-danger-400',
  attention: 'bg-attention-400',
  neutral: 'bg-neutral-400',
  primary: 'bg-primary-600',
  purple: 'bg-accent-purple',
  cyan: 'bg-accent-cyan',
  indigo: 'bg-accent-indigo',
};

export const sizeClasses = {
  sm: 'px-2 py-px text-xs',
  md: 'px-2 py-0.5 text-xs',
} as const;

/** Timeline markers: background and foreground. */
export const dotBg = {
  primary: 'bg-primary-50 text-primary-600',
  success: 'bg-success-400/10 text-success-600',
  warning: 'bg-warning-400/10 text-warning-600',
  danger: 'bg-danger-400/10 text-danger-400',
  attention: 'bg-attention-50 text-attention-500',
  neutral: 'bg-neutral-100 text-neutral-400',
} as const;

/** Icon tiles of metric cards. */
export const iconToneClass = {
  primary: 'bg-primary-50 text-primary-600',
  success: 'bg-success-400/10 text-success-600',
  warning: 'bg-warning-400/10 text-warning-600',
  danger: 'bg-danger-400/10 text-danger-400',
  neutral: 'bg-neutral-50 text-neutral-400',
} as const;

/** Figures of metric cards. */
export const valueToneClass = {
  default: 'text-neutral-900',
  danger: 'text-danger-400',
  attention: 'text-attention-500',
  warning: 'text-warning-600',
  success: 'text-success-600',
  primary: 'text-primary-600',
} as const;

/** Values of info rows. */
export const toneClass = {
  default: 'text-neutral-900',
  danger: 'text-danger-400',
  success: 'text-success-600',
  primary: 'text-primary-600',
} as const;

/** Trends of metric cards. */
export const trendClass = {
  up: 'text-success-600',
  down: 'text-danger-400',
  neutral: 'text-neutral-400',
} as const;

export const priorityIntent = {
  critical: 'danger',
  high: 'attention',
  medium: 'warning',
  low: 'success',
} as const satisfies Record<PriorityLevel, StatusTone>;

/** The bar at the left of a task row. */
export const barClass: Readonly<Record<PriorityLevel, string>> = {
  critical: 'bg-danger-400',
  high: 'bg-attention-400',
  medium: 'bg-warning-400',
  low: 'bg-success-400',
};

/** The bars under a metric card's figure. */
export const barToneClass = barClass;

export const priorityConfig = {
  critical: { dot: 'bg-danger-400', text: 'text-danger-400', label: 'Critical' },
  high: { dot: 'bg-attention-400', text: 'text-attention-500', label: 'High' },
  medium: { dot: 'bg-warning-400', text: 'text-warning-600', label: 'Medium' },
  low: { dot: 'bg-success-400', text: 'text-success-600', label: 'Low' },
} as const satisfies Record<PriorityLevel, object>;

export const riskConfig = {
  high: { chip: 'bg-danger-400/8 text-danger-400', dot: 'bg-danger-400' },
  med: { chip: 'bg-attention-400/8 text-attention-500', dot: 'bg-attention-400' },
  low: { chip: 'bg-success-400/8 text-success-600', dot: 'bg-success-400' },
} as const satisfies Record<RiskLevel, object>;

export const aiIntentToStatus = {
  critical: 'danger',
  high: 'attention',
  medium: 'warning',
  success: 'success',
  primary: 'primary',
  neutral: 'neutral',
} as const satisfies Record<AiIntent, StatusTone>;

/** Message source chips. */
export const sourceConfig: Readonly<Record<MessageSourceKind, string>> = {
  whatsapp: statusColors.success,
  email: statusColors.primary,
  circular: statusColors.purple,
  dm: statusColors.indigo,
  calendar: statusColors.cyan,
  notice: statusColors.danger,
  system: statusColors.primary,
  manual: 'bg-neutral-100 text-neutral-600 border-border-default',
};

/** Inline alerts. */
export const TONES = {
  info: { box: 'border-primary-600/20 bg-primary-50', icon: 'text-primary-600' },
  success: { box: 'border-success-600/20 bg-success-600/5', icon: 'text-success-600' },
  warning: { box: 'border-warning-600/25 bg-warning-600/5', icon: 'text-warning-600' },
  error: { box: 'border-danger-400/25 bg-danger-400/5', icon: 'text-danger-400' },
} as const;

/** The dot before a kanban column's title. */
export const dotClass = {
  neutral: 'bg-neutral-300',
  primary: 'bg-primary-600',
  success: 'bg-success-400',
  done: 'bg-success-600',
  attention: 'bg-attention-400',
  danger: 'bg-danger-500',
  cyan: 'bg-accent-cyan',
} as const;

/** Notices above a comment thread. */
export const bannerClass = {
  internal: 'bg-warning-400/10 text-warning-600',
  client: 'bg-primary-50 text-primary-600',
} as const;

/** Columns that an info row covers in an info grid. */
export const SPAN_CLASS = {
  1: 'col-span-1',
  2: 'sm:col-span-2',
  3: 'sm:col-span-2 lg:col-span-3',
} as const;
