import { AvatarInitials, cn, Tooltip } from '@morvela/ui';
import { GripHorizontal, Maximize2, Minimize2 } from 'lucide-react';
import type { MouseEvent, ReactNode } from 'react';
import { inboxTexts } from '../../locales/enInbox.ts';
import type { useDraggablePosition } from './useDraggablePosition.ts';
import './widgets.css';

const { t } = inboxTexts;

/** Above every dialog: nobody could answer, mute or leave a call underneath one. */
export const FLOATING = 'fixed z-[2001] border bg-surface-card shadow-lg';
export const ABOVE_WIDGETS = 2003;

/** Whoever answers while typing goes on typing. */
export const keepFocus = (event: MouseEvent) => event.preventDefault();

const TONES = {
  neutral: 'bg-neutral-100 text-neutral-800 hover:bg-neutral-200',
  pressed: 'bg-neutral-800 text-white hover:bg-neutral-700',
  red: 'bg-red-600 text-white hover:bg-red-700',
  green: 'bg-green-700 text-white hover:bg-green-800',
};

type RoundButtonProps = {
  label: string;
  icon: ReactNode;
  onClick: () => void;
  tone?: keyof typeof TONES;
  size?: 'small' | 'medium' | 'large';
  disabled?: boolean;
  isPressed?: boolean;
  autoFocus?: boolean;
};

const SIZES = { small: 'size-8', medium: 'size-10', large: 'size-14' };

/** A control of a call, named by its tooltip. */
export const RoundButton = ({
  label,
  icon,
  tone = 'neutral',
  size = 'medium',
  isPressed,
  ...rest
}: RoundButtonProps) => (
  <Tooltip title={label} zIndex={ABOVE_WIDGETS}>
    <button
      type="button"
      aria-label={label}
      aria-pressed={isPressed}
      className={cn(
        'grid shrink-0 cursor-pointer place-items-center rounded-full disabled:cursor-default disabled:opacity-50',
        SIZES[size],
        TONES[tone],
      )}
      {...rest}
    >
      {icon}
    </button>
  </Tooltip>
);

type SizeButtonProps = { isCompact: boolean; onToggle: () => void };

export const SizeButton = ({ isCompact, onToggle }: SizeButtonProps) => {
  const label = t(isCompact ? 'huddle.expand' : 'huddle.minimize');
  const Icon = isCompact ? Maximize2 : Minimize2;
  return (
    <Tooltip title={label} zIndex={ABOVE_WIDGETS}>
      <button
        type="button"
        aria-label={label}
        onClick={onToggle}
        className="grid size-7 shrink-0 cursor-pointer place-items-center rounded text-neutral-500 hover:bg-neutral-100 hover:text-neutral-900"
      >
        <Icon size={14} aria-hidden />
      </button>
    </Tooltip>
  );
};

type GripStripProps = SizeButtonProps & { handle: ReturnType<typeof useDraggablePosition>['handle'] };

/** The upper edge of a widget, by which it is dragged. */
export const GripStrip = ({ handle: { className, ...drag }, ...size }: GripStripProps) => (
  <div {...drag} className={cn('grid grid-cols-[1fr_auto_1fr] items-center px-2 pt-1', className)}>
    <GripHorizontal size={16} className="col-start-2 text-neutral-400" aria-hidden />
    <span className="justify-self-end">
      <SizeButton {...size} />
    </span>
  </div>
);

type CallAvatarProps = {
  initials: string;
  size: number;
  /** Rings that go out from it, by when each starts, in seconds. */
  rings: readonly number[];
  tone?: 'bg-primary-600' | 'bg-green-600';
  children?: ReactNode;
};

export const CallAvatar = ({ initials, size, rings, tone = 'bg-primary-600', children }: CallAvatarProps) => (
  <span className="relative inline-block shrink-0 rounded-full">
    {rings.map(delay => (
      <span
        key={delay}
        aria-hidden
        className={cn('huddle-ring', tone)}
        style={{ animationDelay: `${delay}s` }}
      />
    ))}
    <span className={cn('relative block rounded-full', rings.length > 0 && 'ring-2 ring-green-600')}>
      <AvatarInitials initials={initials} size={size} />
    </span>
    {children}
  </span>
);
