import { cn, Tooltip } from '@morvela/ui';
import {
  MessageSquare,
  Mic,
  MicOff,
  PhoneOff,
  SignalHigh,
  SignalLow,
  SignalMedium,
  SignalZero,
} from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { openThread } from '../../chat/openThread.ts';
import { formatMinutesAndSeconds } from '../../formatters/clock.ts';
import { inboxTexts } from '../../locales/enInbox.ts';
import { useAppSelector } from '../../store/storeHooks.ts';
import { leaveHuddleCall, setMicMuted } from '../currentCall.ts';
import type { CallState } from '../huddleStore.ts';
import { useHuddleSelector } from '../useHuddleSelector.ts';
import { useThreadPerson } from '../useThreadPerson.ts';
import { describeCall, isWeak, type KnownQuality } from './callView.ts';
import { useDraggablePosition } from './useDraggablePosition.ts';
import {
  ABOVE_WIDGETS,
  CallAvatar,
  FLOATING,
  GripStrip,
  keepFocus,
  RoundButton,
  SizeButton,
} from './widgetParts.tsx';

const BOTTOM_RIGHT = { right: 20, bottom: 20 };
const TICK_MS = 1000;
const BAR_DELAYS_MS = [0, 150, 75, 225];
const COMPACT_KEY = 'morvela.huddle.widget.compact';

const { t } = inboxTexts;

const readCompact = () => {
  try {
    return localStorage.getItem(COMPACT_KEY) === '1';
  } catch {
    return false;
  }
};

const writeCompact = (isCompact: boolean) => {
  try {
    localStorage.setItem(COMPACT_KEY, isCompact ? '1' : '0');
  } catch {
    // It is full again next time.
  }
};

/** The running call and its controls. */
export const CallBar = () => {
  const call = useHuddleSelector(state => state.call);
  const huddle = useHuddleSelector(state => state.activeByThread[state.call.threadId ?? '']);
  const myId = useAppSelector(state => state.auth.user?.id);
  const { name, initials } = useThreadPerson(call.threadId);
  const seconds = useElapsedSeconds(call.connectedAt);
  const view = describeCall(call, { myId, huddle, seconds });
  const [isCompact, setIsCompact] = useState(readCompact);
  const bar = useRef<HTMLDivElement>(null);
  const { style, handle } = useDraggablePosition('morvela.huddle.widget.position', bar, BOTTOM_RIGHT);
  const toggle = {
    isCompact,
    onToggle: () => {
      writeCompact(!isCompact);
      setIsCompact(!isCompact);
    },
  };

  const text = statusText(call, view.isAlone, { name, seconds });
  const status = (
    <span
      aria-live="polite"
      title={isCompact ? text : undefined}
      className={isCompact ? 'truncate' : 'min-w-0 wrap-anywhere'}
    >
      {text}
    </span>
  );
  const muted = view.isOtherMuted && <span className="shrink-0">· {t('huddle.mutedLabel')}</span>;
  const avatar = (size: number) => (
    <CallAvatar
      initials={initials}
      size={size}
      rings={view.isOtherSpeaking ? SPEAKING_RING : SILENT}
      tone="bg-green-600"
    >
      {view.isOtherMuted && (
        <span className="absolute -right-1 -bottom-1 grid size-[45%] place-items-center rounded-full bg-red-600 text-white">
          <MicOff className="size-[55%]" aria-label={t('huddle.mutedLabel')} />
        </span>
      )}
    </CallAvatar>
  );
  const region = {
    ref: bar,
    role: 'region',
    'aria-label': t('huddle.barLabel'),
    style,
    onMouseDown: keepFocus,
  };

  if (isCompact) {
    const { className, ...drag } = handle;
    return (
      <div
        {...region}
        {...drag}
        className={cn(FLOATING, 'flex items-center gap-2 rounded-full py-1.5 pr-2 pl-2.5', className)}
      >
        {avatar(32)}
        <div className="max-w-28 min-w-0">
          <p title={name} className="truncate text-sm font-semibold">
            {name}
          </p>
          <p className="flex gap-1 text-xs text-neutral-600">
            {status}
            {muted}
          </p>
        </div>
        <QualityIcon quality={view.ownQuality} />
        {view.recording === 'recorded' && (
          <span className="size-2 shrink-0 animate-pulse rounded-full bg-red-600">
            <span className="sr-only">{t('huddle.recordedChip')}</span>
          </span>
        )}
        <Controls call={call} size="small" />
        <SizeButton {...toggle} />
      </div>
    );
  }
  const isWaiting = call.status !== 'connected' || view.isAlone;
  return (
    <div {...region} className={cn(FLOATING, 'w-72 rounded-2xl pb-4')}>
      <GripStrip handle={handle} {...toggle} />
      <div className="flex flex-col gap-3 px-4 pt-1">
        <div className="flex items-center gap-3">
          {avatar(44)}
          <div className="min-w-0 flex-1">
            <p title={name} className="truncate text-sm font-semibold">
              {name}
            </p>
            <p className="flex items-center gap-1.5 text-xs text-neutral-600">
              <span
                aria-hidden
                className={cn(
                  'size-2 shrink-0 rounded-full',
                  isWaiting ? 'animate-pulse bg-amber-500' : 'bg-green-600',
                )}
              />
              {status}
              {muted}
              <QualityIcon quality={view.ownQuality} />
              <SpeakingBars isActive={view.isOtherSpeaking} />
            </p>
          </div>
        </div>
        <p aria-live="polite" className="text-xs font-medium text-amber-800 empty:hidden">
          {view.weakLine === 'own' && t('huddle.yourConnectionPoor')}
          {view.weakLine === 'theirs' && t('huddle.theirConnectionPoor', { name })}
        </p>
        {view.recording && <RecordingChip state={view.recording} />}
        <div className="flex justify-center gap-4">
          <Controls call={call} size="medium" />
        </div>
        <p aria-live="polite" className="text-center text-xs text-neutral-600 empty:hidden">
          {call.isMuted && t('huddle.youreMuted')}
        </p>
      </div>
    </div>
  );
};

const SPEAKING_RING = [0];
const SILENT: number[] = [];

const statusText = (
  { status }: CallState,
  isAlone: boolean,
  { name, seconds }: { name: string; seconds: number },
) => {
  if (status === 'connecting') return t('huddle.connecting');
  if (status === 'reconnecting') return t('huddle.reconnecting');
  return isAlone ? t('huddle.waiting', { name }) : formatMinutesAndSeconds(seconds);
};

const useElapsedSeconds = (connectedAt: number | null) => {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (connectedAt === null) return undefined;
    const timer = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(timer);
  }, [connectedAt]);
  return connectedAt === null ? 0 : Math.max(0, Math.floor((now - connectedAt) / 1000));
};

const Controls = ({ call, size }: { call: CallState; size: 'small' | 'medium' }) => {
  const { threadId, isMuted, status } = call;
  const iconSize = size === 'small' ? 15 : 18;
  const MicIcon = isMuted ? MicOff : Mic;
  return (
    <>
      {threadId && (
        <RoundButton
          label={t('huddle.returnToChat')}
          icon={<MessageSquare size={iconSize} aria-hidden />}
          size={size}
          onClick={() => void openThread(threadId)}
        />
      )}
      <RoundButton
        label={t(isMuted ? 'huddle.unmute' : 'huddle.mute')}
        icon={<MicIcon size={iconSize} aria-hidden />}
        size={size}
        tone={isMuted ? 'pressed' : 'neutral'}
        isPressed={isMuted}
        disabled={status === 'connecting'}
        onClick={() => void setMicMuted(!isMuted)}
      />
      <RoundButton
        label={t('huddle.leave')}
        icon={<PhoneOff size={iconSize} aria-hidden />}
        size={size}
        tone="red"
        onClick={() => void leaveHuddleCall()}
      />
    </>
  );
};

const SIGNALS = { excellent: SignalHigh, good: SignalMedium, poor: SignalLow, lost: SignalZero };

const QualityIcon = ({ quality }: { quality: KnownQuality | undefined }) => {
  if (!quality) return null;
  const Icon = SIGNALS[quality];
  const weakColor = quality === 'lost' ? 'text-red-600' : 'text-amber-600';
  return (
    <Icon
      size={14}
      aria-label={t('huddle.yourConnection')}
      className={cn('shrink-0', isWeak(quality) ? weakColor : 'text-green-700')}
    />
  );
};

const SpeakingBars = ({ isActive }: { isActive: boolean }) => (
  <span aria-hidden className="ml-auto flex h-3.5 shrink-0 items-center gap-0.5">
    {BAR_DELAYS_MS.map(delay => (
      <span
        key={delay}
        data-active={isActive}
        className="huddle-speaking h-full w-0.5 rounded-full bg-green-600"
        style={{ animationDelay: `${delay}ms` }}
      />
    ))}
  </span>
);

const CHIPS = {
  recorded: { text: 'recordedChip', hint: null },
  waiting: { text: 'recordingWaitingChip', hint: 'recordingWaitingHint' },
  failed: { text: 'notRecordingChip', hint: 'notRecordingHint' },
} as const;

const RecordingChip = ({ state }: { state: keyof typeof CHIPS }) => {
  const { text, hint } = CHIPS[state];
  const isOn = state === 'recorded';
  return (
    <Tooltip title={hint && t(`huddle.${hint}`)} zIndex={ABOVE_WIDGETS}>
      <span
        className={cn(
          'flex items-center gap-1.5 self-start rounded-full px-2.5 py-0.5 text-xs font-medium',
          isOn ? 'bg-red-50 text-red-800' : 'bg-amber-50 text-amber-900',
        )}
      >
        {isOn && <span aria-hidden className="size-2 animate-pulse rounded-full bg-red-600" />}
        {t(`huddle.${text}`)}
      </span>
    </Tooltip>
  );
};
