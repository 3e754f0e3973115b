import CircleCheck from 'lucide-react/icons/circle-check';
import CircleX from 'lucide-react/icons/circle-x';
import Info from 'lucide-react/icons/info';
import TriangleAlert from 'lucide-react/icons/triangle-alert';
import X from 'lucide-react/icons/x';
import { useState, type CSSProperties, type MouseEvent, type ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { TONES } from '../theme/tones.ts';
import { isGiven } from './isGiven.ts';

export type AlertType = keyof typeof TONES;

const TYPES = {
  info: { Icon: Info, role: 'status' },
  success: { Icon: CircleCheck, role: 'status' },
  warning: { Icon: TriangleAlert, role: 'alert' },
  error: { Icon: CircleX, role: 'alert' },
} as const satisfies Record<AlertType, object>;

export type AlertProps = {
  type?: AlertType;
  message?: ReactNode;
  description?: ReactNode;
  showIcon?: boolean;
  /** Replaces the type's own icon. */
  icon?: ReactNode;
  closable?: boolean;
  onClose?: (event: MouseEvent<HTMLButtonElement>) => void;
  action?: ReactNode;
  className?: string;
  style?: CSSProperties;
};

export function Alert({
  type = 'info',
  message,
  description,
  showIcon = true,
  icon,
  closable = false,
  onClose,
  action,
  className,
  style,
}: AlertProps) {
  const [isDismissed, setIsDismissed] = useState(false);
  if (isDismissed) return null;

  const { Icon, role } = TYPES[type];
  const hasMessage = isGiven(message);
  const hasDescription = isGiven(description);
  return (
    <div
      role={role}
      className={cn('flex items-start gap-2.5 rounded-lg border px-3.5 py-2.5', TONES[type].box, className)}
      style={style}
    >
      {showIcon && (
        <span className={cn('mt-0.5 shrink-0 [&>svg]:size-4', TONES[type].icon)} aria-hidden>
          {icon ?? <Icon />}
        </span>
      )}
      <div className="min-w-0 flex-1 text-[13px] leading-5 wrap-anywhere">
        {hasMessage && (
          <div className={cn('text-neutral-900', hasDescription ? 'font-semibold' : 'font-medium')}>
            {message}
          </div>
        )}
        {hasDescription && (
          <div
            className={cn(
              'text-neutral-600 [&_p]:m-0 [&_strong]:font-semibold [&_strong]:text-neutral-900',
              hasMessage && 'mt-0.5',
            )}
          >
            {description}
          </div>
        )}
      </div>
      {action && <div className="shrink-0 self-center">{action}</div>}
      {closable && (
        <button
          type="button"
          aria-label="Dismiss"
          onClick={event => {
            setIsDismissed(true);
            onClose?.(event);
          }}
          className="mt-0.5 shrink-0 cursor-pointer rounded p-px text-neutral-400 hover:text-neutral-700 focus-visible:outline-2 focus-visible:outline-primary-600"
        >
          <X size={14} aria-hidden />
        </button>
      )}
    </div>
  );
}
