import Sparkles from 'lucide-react/icons/sparkles';
import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

const LOOKS = {
  info: { box: 'border-primary-600/15 from-[#f0f4ff] to-[#e8eeff]', title: 'text-primary-700' },
  warning: { box: 'border-attention-400/20 from-[#fff7ed] to-[#ffedd5]', title: 'text-attention-500' },
} as const;

export type AiInsightBoxProps = {
  title: ReactNode;
  children?: ReactNode;
  variant?: keyof typeof LOOKS;
  className?: string;
};

export function AiInsightBox({ title, children, variant = 'info', className }: AiInsightBoxProps) {
  const look = LOOKS[variant];
  return (
    <div className={cn('rounded-lg border bg-linear-135 p-4', look.box, className)}>
      <div
        className={cn(
          'mb-2 flex items-center gap-1.5 text-xs font-semibold tracking-[0.06em] uppercase',
          look.title,
        )}
      >
        <Sparkles size={13} aria-hidden />
        {title}
      </div>
      <div className="text-[13px] leading-relaxed text-neutral-700">{children}</div>
    </div>
  );
}
