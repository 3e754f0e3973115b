import type { AttendanceCalendarDay } from '@morvela/contract/attendance';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button } from '@morvela/ui';
import { CalendarPlus, PencilLine } from 'lucide-react';
import { useState } from 'react';
import { usePermissions } from '../../permissions/usePermissions.ts';
import type { AttendanceRecordTarget } from '../attendance/attendanceRecordForm.ts';
import { AttendanceRecordModal } from '../attendance/AttendanceRecordModal.tsx';
import { monthKey, todayKey } from '../dayKeys.ts';
import {
  useGetAttendanceCalendarQuery,
  useGetAttendanceTodayQuery,
  useGetLeaveTypesQuery,
} from '../hrmsApi.ts';
import { AttendanceCalendarGrid } from './AttendanceCalendarGrid.tsx';
import { CorrectionModal } from './CorrectionModal.tsx';
import { LeaveRequestModal } from './LeaveRequestModal.tsx';

type Dialog = 'edit' | 'correct' | 'leave';

/** The user's month, and the ways to put a day right or to take some off. */
export const MyMonth = ({ userId }: { userId: string }) => {
  const { has, hasAny } = usePermissions();
  const mayEdit = hasAny([PERMISSIONS.HRMS_ATTENDANCE_MANAGE_OWN, PERMISSIONS.HRMS_ATTENDANCE_EDIT]);
  const mayCorrect = has(PERMISSIONS.HRMS_ATTENDANCE_CORRECTION_REQUEST);
  const mayRequestLeave = has(PERMISSIONS.HRMS_LEAVE_REQUEST);

  // The dialog begins with them, and can't put the focus there while they are still to come.
  useGetLeaveTypesQuery(undefined, { skip: !mayRequestLeave });

  const [month, setMonth] = useState(() => monthKey());
  const { currentData, isFetching, refetch } = useGetAttendanceCalendarQuery({ month });
  const { data: today } = useGetAttendanceTodayQuery(undefined, { skip: !mayEdit });
  const [dialog, setDialog] = useState<Dialog>();
  const [target, setTarget] = useState<AttendanceRecordTarget>({ userId, date: todayKey() });
  const [correctedDay, setCorrectedDay] = useState<string>();
  const close = () => setDialog(undefined);

  const edit = ({
    date,
    checkInAt,
    checkOutAt,
    breakMinutes,
    status,
    isStatusChosen,
  }: AttendanceCalendarDay) => {
    setTarget({ userId, date, checkInAt, checkOutAt, breakMinutes, status, isStatusChosen });
    setDialog('edit');
  };
  const correct = (date?: string) => {
    setCorrectedDay(date);
    setDialog('correct');
  };
  const openDay = () => {
    if (mayEdit) return edit;
    return mayCorrect ? ({ date }: AttendanceCalendarDay) => correct(date) : undefined;
  };

  return (
    <>
      <AttendanceCalendarGrid
        month={month}
        calendar={currentData}
        isLoading={isFetching}
        onRetry={() => void refetch()}
        onMonthChange={setMonth}
        onDayClick={openDay()}
        actions={
          <>
            {mayEdit && (
              // What is already recorded would be gone if the form didn't hold it.
              <Button
                icon={<PencilLine size={14} aria-hidden />}
                disabled={!today}
                onClick={() => edit(today?.attendance ?? { date: todayKey() })}
              >
                Edit attendance
              </Button>
            )}
            {mayCorrect && !mayEdit && (
              <Button icon={<PencilLine size={14} aria-hidden />} onClick={() => correct()}>
                Request correction
              </Button>
            )}
            {mayRequestLeave && (
              <Button
                variant="primary"
                icon={<CalendarPlus size={14} aria-hidden />}
                onClick={() => setDialog('leave')}
              >
                Apply for leave
              </Button>
            )}
          </>
        }
      />
      <AttendanceRecordModal open={dialog === 'edit'} onClose={close} target={target} isSelf />
      <CorrectionModal open={dialog === 'correct'} onClose={close} defaultDate={correctedDay} />
      <LeaveRequestModal open={dialog === 'leave'} onClose={close} />
    </>
  );
};
