import type { BreakSession, BreakStatus } from '@morvela/contract/attendance';
import { Alert, Button, cn, morvelaColors, ProgressBar, StatusPill, Tooltip } from '@morvela/ui';
import { Coffee, Play, Square } from 'lucide-react';
import { useEffect } from 'react';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { formatTime } from '../formats.ts';
import { useEndBreakMutation, useStartBreakMutation } from '../hrmsApi.ts';
import { useServerClock } from '../useServerClock.ts';
import { countdown, shortMinutes } from './breakFormats.ts';

const MINUTE_MS = 60_000;

type Props = {
  breaks: BreakStatus;
  /** Whether the schedule ends a break once the allowance is used up. */
  autoEndEnabled: boolean;
  /** Asks for the day again, when a break must have ended by itself. The same function every time. */
  onSettle: () => void;
};

/** The day's breaks against what the schedule allows. */
export const BreakControls = ({ breaks, autoEndEnabled, onSettle }: Props) => {
  const { isOnBreak, allowanceMinutes, totalMinutes, overrunMinutes, remainingMinutes } = breaks;
  const [startBreak, starting] = useStartBreakMutation();
  const [endBreak, ending] = useEndBreakMutation();
  const error = starting.error ?? ending.error;

  const start = () => {
    ending.reset();
    void startBreak();
  };
  const end = () => {
    starting.reset();
    void endBreak();
  };

  if (allowanceMinutes === 0 && !isOnBreak) return null;
  return (
    <section aria-label="Break" className="flex flex-col gap-3 rounded-lg border bg-neutral-50 px-4 py-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
        <div className="min-w-56 flex-1">
          <div className="flex flex-wrap items-center gap-x-2 text-[13px]">
            <Coffee size={14} aria-hidden className="text-neutral-500" />
            <span className="font-semibold text-neutral-900">Break</span>
            <span className="text-neutral-600">
              {shortMinutes(totalMinutes)} of {shortMinutes(allowanceMinutes)} used
            </span>
            {overrunMinutes > 0 && (
              <span className="font-medium text-danger-500">{shortMinutes(overrunMinutes)} over</span>
            )}
          </div>
          <ProgressBar
            aria-label="Break allowance used"
            percent={Math.min(100, Math.round((totalMinutes / Math.max(1, allowanceMinutes)) * 100))}
            status={breaks.isExhausted ? 'exception' : 'normal'}
            strokeColor={breaks.isWarning ? morvelaColors.warning : undefined}
            showInfo={false}
          />
          {breaks.sessions.length > 0 && (
            <div className="mt-1 flex flex-wrap gap-1.5">
              {breaks.sessions.map(session => (
                <SessionChip key={session.id} session={session} />
              ))}
            </div>
          )}
        </div>
        <div className="flex flex-col items-center gap-1.5">
          {isOnBreak && breaks.autoEndAt && (
            <TimeLeft
              breaks={breaks}
              autoEndAt={breaks.autoEndAt}
              onOver={autoEndEnabled ? onSettle : undefined}
            />
          )}
          <Tooltip title={isOnBreak || breaks.canStart ? '' : breaks.blockedReason}>
            {/* A disabled button hears of no pointer. */}
            <span>
              {/* One button for both, so that the keyboard stays on it. */}
              <Button
                icon={isOnBreak ? <Square size={14} aria-hidden /> : <Play size={14} aria-hidden />}
                loading={starting.isLoading || ending.isLoading}
                disabled={!isOnBreak && !breaks.canStart}
                onClick={isOnBreak ? end : start}
              >
                {isOnBreak ? 'End break' : 'Start break'}
              </Button>
            </span>
          </Tooltip>
        </div>
      </div>
      {isOnBreak && breaks.isWarning && (
        <Alert
          type="warning"
          message={`Your break allowance runs out in ${shortMinutes(remainingMinutes)}${
            autoEndEnabled
              ? ' — your clock restarts automatically after that.'
              : '. Anything beyond it is recorded as an overrun.'
          }`}
        />
      )}
      {!isOnBreak && breaks.isExhausted && allowanceMinutes > 0 && (
        <Alert
          message={`You have used your full ${shortMinutes(allowanceMinutes)} break allowance for today.`}
        />
      )}
      {error && (
        <Alert
          type="error"
          message={apiErrorMessage(error, 'Could not update your break. Please try again.')}
        />
      )}
    </section>
  );
};

const SessionChip = ({ session: { startedAt, endedAt, endReason, minutes } }: { session: BreakSession }) => {
  const times = endedAt
    ? `${formatTime(startedAt)} – ${formatTime(endedAt)}`
    : `Started ${formatTime(startedAt)}`;
  return (
    <Tooltip title={endReason === 'AUTO_EXHAUSTED' ? `${times} · ended automatically` : times}>
      <StatusPill size="sm" status={endedAt ? 'neutral' : 'primary'}>
        {shortMinutes(minutes)}
      </StatusPill>
    </Tooltip>
  );
};

type TimeLeftProps = { breaks: BreakStatus; autoEndAt: string; onOver?: () => void };

const TimeLeft = ({ breaks, autoEndAt, onOver }: TimeLeftProps) => {
  const { allowanceMinutes, consumedMinutes, isWarning } = breaks;
  const now = useServerClock();
  const end = Date.parse(autoEndAt);
  const isOver = now >= end;
  useEffect(() => {
    if (isOver) onOver?.();
  }, [isOver, onOver]);
  return (
    <span
      role="timer"
      className={cn(
        'font-mono text-2xl font-semibold',
        isWarning || isOver ? 'text-danger-500' : 'text-neutral-900',
      )}
    >
      {countdown(end, now, Math.max(0, allowanceMinutes - consumedMinutes) * MINUTE_MS)}
    </span>
  );
};
