import type { AttendanceToday } from '@morvela/contract/attendance';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { Alert, Button, Modal, Select } from '@morvela/ui';
import { useState } from 'react';
import { useLeavingNavigate } from '../forms/leaving.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { useAppSelector } from '../store/storeHooks.ts';
import { apiErrorMessage, GENERIC_ERROR } from '../requests/apiErrors.ts';
import { FormField } from '../forms/FormField.tsx';
import { usePermissions } from '../permissions/usePermissions.ts';
import { useCheckInMutation, useGetAttendanceTodayQuery } from './hrmsApi.ts';
import { approvedLeaveNotice, checkInUnavailableReason } from './attendanceNotices.ts';
import { MODE_OPTIONS, type WorkMode } from './attendanceVocabulary.ts';
import { rememberDismissal, wasDismissed } from './checkInDismissal.ts';
import { formatDayKey, formatMinutes, formatTime } from './formats.ts';

/** A day of leave or without work asks for nothing; an earlier day that was never ended always does. */
const needsAttention = ({ canCheckIn, onLeave, previousOpenDay }: AttendanceToday) =>
  Boolean(previousOpenDay) || (canCheckIn && !onLeave);

/** Greets people on the first screen of the day, until they check in or put it aside. */
export const CheckInPrompt = () => {
  const { has } = usePermissions();
  const userId = useAppSelector(state => state.auth.user?.id);
  const { data: today } = useGetAttendanceTodayQuery(undefined, {
    skip: !has(PERMISSIONS.HRMS_ATTENDANCE_MARK),
  });
  const [dismissedDay, setDismissedDay] = useState<string>();

  if (!today?.date || !userId || !today.hrmsEnabled) return null;
  const { date } = today;
  const isDismissed = dismissedDay === date || wasDismissed(userId, date);
  const dismiss = () => {
    rememberDismissal(userId, date);
    setDismissedDay(date);
  };
  return <StartOfDay today={today} isOpen={!isDismissed && needsAttention(today)} onDismiss={dismiss} />;
};

type DialogProps = { today: AttendanceToday; isOpen: boolean; onDismiss: () => void };

const StartOfDay = ({ today, isOpen, onDismiss }: DialogProps) => {
  const navigate = useLeavingNavigate();
  const [mode, setMode] = useState<WorkMode>('OFFICE');
  const [checkIn, { isLoading, error }] = useCheckInMutation();
  const { canCheckIn, previousOpenDay } = today;
  const leaveNotice = approvedLeaveNotice(today);

  const start = async () => {
    const answer = await checkIn(mode === 'OFFICE' ? undefined : { declaredStatus: mode });
    if (!answer.error) onDismiss();
  };
  const openHrms = () => {
    onDismiss();
    void navigate(NAV_PATHS.hrms);
  };

  return (
    <Modal
      open={isOpen}
      width={520}
      destroyOnHidden
      title={canCheckIn ? 'Start your day' : 'One thing to sort out'}
      okText={canCheckIn ? 'Check in now' : 'Got it'}
      cancelText="Not now"
      cancelButtonProps={{ hidden: !canCheckIn }}
      confirmLoading={isLoading}
      onOk={() => (canCheckIn ? void start() : onDismiss())}
      onCancel={onDismiss}
    >
      <div className="flex flex-col items-start gap-3">
        {previousOpenDay && <OpenDayWarning day={previousOpenDay} />}
        {leaveNotice && <Alert className="w-full" {...leaveNotice} />}
        {canCheckIn ? (
          <>
            <p className="m-0">
              You have not checked in yet today. Your scheduled start is{' '}
              <strong>{today.schedule.startTime}</strong>.
            </p>
            <FormField label="Where are you today?" className="w-full">
              <Select value={mode} options={MODE_OPTIONS} onChange={setMode} className="w-full" />
            </FormField>
            <p className="m-0 text-xs text-neutral-500">
              You can close this and check in later from Employees & HR — signing in and out of the app does
              not affect your attendance.
            </p>
          </>
        ) : (
          <p className="m-0">{checkInUnavailableReason(today)} Only the day above needs attention.</p>
        )}
        <Button variant="link" className="h-auto p-0" onClick={openHrms}>
          Open Employees & HR
        </Button>
        {error && <Alert type="error" className="w-full" message={apiErrorMessage(error, GENERIC_ERROR)} />}
      </div>
    </Modal>
  );
};

const OpenDayWarning = ({ day }: { day: NonNullable<AttendanceToday['previousOpenDay']> }) => (
  <Alert
    type="warning"
    className="w-full"
    message={`You did not check out on ${formatDayKey(day.date)}`}
    description={
      <>
        <p>You checked in at {formatTime(day.checkInAt)} and the day was never closed.</p>
        {day.activityTracked && (
          <p>
            While checked in you were active for <strong>{formatMinutes(day.activeMinutes)}</strong> and idle
            for <strong>{formatMinutes(day.idleMinutes)}</strong>.
          </p>
        )}
        <p className="text-neutral-500">
          Raise a correction from Employees & HR and your approver can set the right time.
        </p>
      </>
    }
  />
);
