import type { AttendanceRecord, AttendanceToday } from '@morvela/contract/attendance';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button, Modal, Tooltip } from '@morvela/ui';
import { UserCheck, UserX } from 'lucide-react';
import { useEffect, useState } from 'react';
import { hrmsTexts } from '../locales/enHrms.ts';
import { usePermissions } from '../permissions/usePermissions.ts';
import { useCheckInMutation, useCheckOutMutation, useGetAttendanceTodayQuery } from './hrmsApi.ts';
import { AttendanceDialogBody, type AttendancePhase } from './AttendanceDialogBody.tsx';
import { todayKey } from './dayKeys.ts';
import { formatTime } from './formats.ts';

const DAY_CHECK_MS = 60_000;

const phaseOf = (attendance?: AttendanceRecord): AttendancePhase => {
  if (!attendance?.checkInAt) return 'notCheckedIn';
  return attendance.checkOutAt ? 'checkedOut' : 'checkedIn';
};

/** Whether the user is checked in today, and the way to change that from any screen. */
export const AttendanceStatusControl = () => {
  const { data: today, refetch } = useGetAttendanceTodayQuery();
  const date = today?.date;

  useEffect(() => {
    if (!date) return undefined;
    const check = setInterval(() => {
      if (todayKey() !== date) void refetch();
    }, DAY_CHECK_MS);
    return () => clearInterval(check);
  }, [date, refetch]);

  return today?.hrmsEnabled ? <AttendanceChip today={today} refetch={refetch} /> : null;
};

const AttendanceChip = ({ today, refetch }: { today: AttendanceToday; refetch: () => unknown }) => {
  const { t } = hrmsTexts;
  const { has } = usePermissions();
  const [isOpen, setIsOpen] = useState(false);
  const [checkIn, arrival] = useCheckInMutation();
  const [checkOut, departure] = useCheckOutMutation();

  const phase = phaseOf(today.attendance);
  const label = t(`attendanceStatus.${phase}`);
  const since = today.attendance?.checkOutAt ?? today.attendance?.checkInAt;

  const open = () => {
    arrival.reset();
    departure.reset();
    refetch();
    setIsOpen(true);
  };
  const mark = async (call: typeof checkIn | typeof checkOut) => {
    const { error } = await call();
    if (!error) setIsOpen(false);
  };

  return (
    <>
      <span className="app-titlebar__divider" />
      {/* Left open above the dialog, it would take the first Escape. */}
      <Tooltip title={isOpen ? '' : t('attendanceStatus.chipHint')} placement="bottom">
        <Button
          variant="text"
          size="small"
          className="gap-1.5 px-2 text-xs font-medium"
          icon={phase === 'checkedIn' ? <CheckedInIcon /> : <CheckedOutIcon />}
          onClick={open}
        >
          {label}
          {since && <span className="font-normal text-neutral-500">{formatTime(since)}</span>}
        </Button>
      </Tooltip>
      <Modal
        open={isOpen}
        onCancel={() => setIsOpen(false)}
        title={label}
        width={380}
        footer={null}
        centered
        destroyOnHidden
      >
        <AttendanceDialogBody
          phase={phase}
          today={today}
          canMark={has(PERMISSIONS.HRMS_ATTENDANCE_MARK)}
          isBusy={arrival.isLoading || departure.isLoading}
          error={arrival.error ?? departure.error}
          onCheckIn={() => void mark(checkIn)}
          onCheckOut={() => void mark(checkOut)}
        />
      </Modal>
    </>
  );
};

const CheckedInIcon = () => <UserCheck size={12} strokeWidth={2.75} color="#009688" aria-hidden />;
const CheckedOutIcon = () => <UserX size={12} strokeWidth={2.75} color="#EC626D" aria-hidden />;
