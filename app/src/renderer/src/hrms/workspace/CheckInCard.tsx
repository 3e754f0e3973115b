import { ATTENDANCE_STATUS_LABELS, type AttendanceToday } from '@morvela/contract/attendance';
import { Alert, Button, Card, Modal, Select, Spinner, StatusPill, Tooltip } from '@morvela/ui';
import { Activity, Clock, LogIn, LogOut, MapPin, TrendingUp } from 'lucide-react';
import { type ReactNode, useCallback, useEffect, useState } from 'react';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { approvedLeaveNotice, checkInUnavailableReason } from '../attendanceNotices.ts';
import { ATTENDANCE_STATUS_INTENT, MODE_OPTIONS, type WorkMode } from '../attendanceVocabulary.ts';
import { formatDayKey, formatMinutes, formatTime } from '../formats.ts';
import { useCheckInMutation, useCheckOutMutation, useGetAttendanceTodayQuery } from '../hrmsApi.ts';
import { BreakControls } from './BreakControls.tsx';
import { useActivityTracker } from './useActivityTracker.ts';

const DEFAULT_IDLE_SECONDS = 300;
const MINUTE_MS = 60_000;

/** The user's day: its figures, coming and going, and breaks. */
export const CheckInCard = () => {
  const {
    data: today,
    isLoading,
    refetch,
  } = useGetAttendanceTodayQuery(undefined, {
    refetchOnMountOrArgChange: true,
  });
  const isAtWork = Boolean(today?.attendance?.checkInAt && !today.attendance.checkOutAt);
  const askAgain = useCallback(() => void refetch(), [refetch]);

  useActivityTracker({
    enabled: isAtWork && Boolean(today?.activity.enabled),
    idleThresholdSeconds: today?.activity.idleThresholdSeconds ?? DEFAULT_IDLE_SECONDS,
  });
  // Worked time and what is left of a break are reckoned by the server.
  useEffect(() => {
    if (!isAtWork) return undefined;
    const tick = setInterval(askAgain, MINUTE_MS);
    return () => clearInterval(tick);
  }, [isAtWork, askAgain]);

  if (isLoading) {
    return (
      <Card className="grid min-h-45 place-items-center">
        <Spinner />
      </Card>
    );
  }
  if (!today) {
    return (
      <Card>
        <Alert
          type="warning"
          message="Attendance is unavailable right now."
          action={
            <Button size="small" onClick={askAgain}>
              Try again
            </Button>
          }
        />
      </Card>
    );
  }
  return <Today today={today} isAtWork={isAtWork} onSettle={askAgain} />;
};

type TodayProps = { today: AttendanceToday; isAtWork: boolean; onSettle: () => void };

const Today = ({ today, isAtWork, onSettle }: TodayProps) => {
  const { attendance, schedule } = today;
  const [mode, setMode] = useState<WorkMode>('OFFICE');
  const [isLeaving, setIsLeaving] = useState(false);
  const [checkIn, arrival] = useCheckInMutation();
  const [checkOut, departure] = useCheckOutMutation();
  const error = arrival.error ?? departure.error;
  const leaveNotice = approvedLeaveNotice(today);
  const blocked = blockedReason(today, isAtWork);

  const leave = async () => {
    await checkOut();
    setIsLeaving(false);
  };

  return (
    <Card classNames={{ body: 'flex flex-col gap-4' }}>
      <div className="flex flex-wrap items-start justify-between gap-4">
        <div className="min-w-0">
          <div className="flex flex-wrap items-center gap-2">
            <Clock size={16} aria-hidden className="text-primary-600" />
            <h2 className="m-0 text-md font-semibold text-neutral-900">{formatDayKey(today.date)}</h2>
            {attendance?.status && (
              <StatusPill size="sm" status={ATTENDANCE_STATUS_INTENT[attendance.status]}>
                {ATTENDANCE_STATUS_LABELS[attendance.status]}
              </StatusPill>
            )}
          </div>
          <p className="m-0 mt-1 text-[13px] text-neutral-500">{scheduleLine(schedule)}</p>
          <Figures today={today} />
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {today.canCheckIn && (
            <Select
              aria-label="Where are you today?"
              value={mode}
              options={MODE_OPTIONS}
              onChange={setMode}
              className="w-48"
            />
          )}
          {today.canCheckOut ? (
            <Button
              variant="primary"
              icon={<LogOut size={14} aria-hidden />}
              loading={departure.isLoading}
              onClick={() => setIsLeaving(true)}
            >
              Check out
            </Button>
          ) : (
            <Button
              variant="primary"
              icon={<LogIn size={14} aria-hidden />}
              loading={arrival.isLoading}
              disabled={!today.canCheckIn}
              onClick={() => void checkIn(mode === 'OFFICE' ? undefined : { declaredStatus: mode })}
            >
              {attendance?.checkOutAt ? 'Day complete' : 'Check in'}
            </Button>
          )}
        </div>
      </div>
      {isAtWork && (
        <BreakControls
          breaks={today.breaks}
          autoEndEnabled={schedule.breakAutoEndEnabled}
          onSettle={onSettle}
        />
      )}
      {leaveNotice && <Alert type="warning" {...leaveNotice} />}
      {blocked && <Alert message={blocked} />}
      {error && (
        <Alert
          type="error"
          message={apiErrorMessage(error, 'Could not record your attendance. Please try again.')}
        />
      )}
      <Modal
        open={isLeaving}
        title="Check out?"
        width={440}
        okText="Confirm check out"
        confirmLoading={departure.isLoading}
        onOk={() => void leave()}
        onCancel={() => setIsLeaving(false)}
        destroyOnHidden
      >
        <p className="m-0">
          Are you sure you want to check out? Please confirm to end your current attendance session.
        </p>
        {today.breaks.isOnBreak && (
          <p className="m-0 mt-2">
            Your running break is closed at the same time, so none of it is counted past now.
          </p>
        )}
      </Modal>
    </Card>
  );
};

const blockedReason = (today: AttendanceToday, isAtWork: boolean) => {
  if (!today.attendance?.checkInAt && !today.canCheckIn) return checkInUnavailableReason(today);
  return isAtWork && !today.canCheckOut ? 'Check-out is not available right now.' : undefined;
};

/** "Standard · 09:30–18:30 · 9h expected · 15m grace · 60m break" */
const scheduleLine = (schedule: AttendanceToday['schedule']) =>
  [
    schedule.name,
    `${schedule.startTime}–${schedule.endTime}`,
    `${schedule.expectedHours}h expected`,
    schedule.graceMinutes > 0 && `${schedule.graceMinutes}m grace`,
    schedule.breakMinutes > 0 && `${schedule.breakMinutes}m break`,
  ]
    .filter(Boolean)
    .join(' · ');

const Figures = ({ today: { attendance, breaks, activity } }: { today: AttendanceToday }) => (
  <dl className="m-0 mt-4 flex flex-wrap gap-x-8 gap-y-3">
    <Figure label="Check-in">{formatTime(attendance?.checkInAt)}</Figure>
    <Figure label="Check-out">{formatTime(attendance?.checkOutAt)}</Figure>
    <Figure label="Worked">{formatMinutes(attendance?.workedMinutes)}</Figure>
    <Figure label="Break">{formatMinutes(breaks.totalMinutes)}</Figure>
    {Boolean(attendance?.overtimeMinutes) && (
      <Figure label="Overtime" icon={<TrendingUp size={14} className="text-success-600" />}>
        {formatMinutes(attendance?.overtimeMinutes)}
      </Figure>
    )}
    {activity.enabled && attendance?.activePercentage != null && (
      <Figure label="Active" icon={<Activity size={14} className="text-neutral-500" />}>
        <Tooltip
          title={`${formatMinutes(attendance.activeMinutes)} active · ${formatMinutes(attendance.idleMinutes)} idle. Share of time measured while the app was open — advisory only, it does not change your hours.`}
        >
          <span>{attendance.activePercentage}%</span>
        </Tooltip>
      </Figure>
    )}
    {attendance?.workLocation && (
      <Figure label="Location" icon={<MapPin size={14} className="text-neutral-500" />}>
        {attendance.workLocation}
      </Figure>
    )}
  </dl>
);

const Figure = ({ label, icon, children }: { label: string; icon?: ReactNode; children: ReactNode }) => (
  <div>
    <dt className="text-[11px] font-semibold tracking-wide text-neutral-500 uppercase">{label}</dt>
    <dd className="m-0 flex items-center gap-1 text-md font-semibold text-neutral-900 tabular-nums">
      {icon}
      {children}
    </dd>
  </div>
);
