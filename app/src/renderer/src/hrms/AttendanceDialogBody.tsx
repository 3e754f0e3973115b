import type { AttendanceToday } from '@morvela/contract/attendance';
import { Alert, Button } from '@morvela/ui';
import { hrmsTexts } from '../locales/enHrms.ts';
import { apiErrorMessage } from '../requests/apiErrors.ts';
import { checkInUnavailableReason } from './attendanceNotices.ts';
import { formatElapsed } from './formatElapsed.ts';
import { formatDayKey, formatMinutes, formatTime } from './formats.ts';
import { useServerClock } from './useServerClock.ts';

export type AttendancePhase = 'notCheckedIn' | 'checkedIn' | 'checkedOut';

type Props = {
  phase: AttendancePhase;
  today: AttendanceToday;
  canMark: boolean;
  isBusy: boolean;
  /** Of the last check-in or check-out. */
  error: unknown;
  onCheckIn: () => void;
  onCheckOut: () => void;
};

/** The user's day, and the one step that comes next. */
export const AttendanceDialogBody = ({
  phase,
  today,
  canMark,
  isBusy,
  error,
  onCheckIn,
  onCheckOut,
}: Props) => {
  const { t } = hrmsTexts;
  const { attendance, onLeave, schedule } = today;

  const blockedReason = () => {
    if (!canMark) return t('attendanceStatus.blocked.noPermission');
    if (phase === 'notCheckedIn' && !today.canCheckIn) return checkInUnavailableReason(today);
    if (phase === 'checkedIn' && !today.canCheckOut) return t('attendanceStatus.blocked.checkOutUnavailable');
    return undefined;
  };
  const blocked = blockedReason();

  return (
    <div className="flex flex-col gap-3">
      <div className="text-[13px] text-neutral-600">{formatDayKey(today.date)}</div>
      {phase === 'notCheckedIn' && (
        <p className="m-0">
          {t('attendanceStatus.scheduleHint', { start: schedule.startTime, end: schedule.endTime })}
        </p>
      )}
      {phase === 'checkedIn' && attendance?.checkInAt && (
        <div className="rounded-lg border bg-neutral-50 px-4 py-3 text-center">
          <div className="text-[13px] text-neutral-600">
            {t('attendanceStatus.checkedInAt', { time: formatTime(attendance.checkInAt) })}
          </div>
          <RunningClock since={attendance.checkInAt} />
          <div className="text-xs text-neutral-500">{t('attendanceStatus.elapsed')}</div>
        </div>
      )}
      {phase === 'checkedOut' && (
        <dl className="m-0 grid grid-cols-[1fr_auto] gap-y-2 rounded-lg border bg-neutral-50 px-4 py-3">
          <Row label={t('attendanceStatus.checkIn')} value={formatTime(attendance?.checkInAt)} />
          <Row label={t('attendanceStatus.checkOut')} value={formatTime(attendance?.checkOutAt)} />
          <Row
            label={t('attendanceStatus.worked')}
            value={attendance?.workedDuration || formatMinutes(attendance?.workedMinutes)}
          />
        </dl>
      )}
      {Boolean(error) && (
        <Alert type="error" message={apiErrorMessage(error, t('attendanceStatus.failed'))} />
      )}
      {onLeave && (
        <Alert
          type="warning"
          message={t('attendanceStatus.onLeave.title', { leave: onLeave })}
          description={t(`attendanceStatus.onLeave.${attendance?.checkInAt ? 'worked' : 'invitation'}`)}
        />
      )}
      {blocked && <Alert message={blocked} />}
      {phase !== 'checkedOut' && (
        <Button
          block
          variant="primary"
          loading={isBusy}
          disabled={Boolean(blocked)}
          // Nobody can check in again on the same day.
          data-final={phase === 'checkedIn' || undefined}
          onClick={phase === 'checkedIn' ? onCheckOut : onCheckIn}
        >
          {t(phase === 'checkedIn' ? 'attendanceStatus.checkOutAction' : 'attendanceStatus.checkInAction')}
        </Button>
      )}
    </div>
  );
};

const RunningClock = ({ since }: { since: string }) => {
  const now = useServerClock();
  return (
    <div role="timer" className="text-2xl font-semibold text-neutral-900 tabular-nums">
      {formatElapsed(now - Date.parse(since))}
    </div>
  );
};

const Row = ({ label, value }: { label: string; value: string }) => (
  <>
    <dt className="text-neutral-600">{label}</dt>
    <dd className="m-0 text-right font-semibold tabular-nums">{value}</dd>
  </>
);
