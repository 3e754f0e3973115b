import type { AttendanceDashboard } from '@morvela/contract/attendance';
import { Card, Spinner } from '@morvela/ui';
import { CalendarDays } from 'lucide-react';
import { useState } from 'react';
import { useGetAttendanceDashboardQuery, useGetHrmsSettingsQuery } from '../../hrms/hrmsApi.ts';
import { todayKey } from '../../hrms/dayKeys.ts';
import { CardHeader } from '../CardHeader.tsx';
import { type DayRange, presetRange, type SeriesKey } from './attendanceTrend.ts';
import { AttendanceTrend } from './AttendanceTrend.tsx';
import { ChartLegend } from './ChartLegend.tsx';
import { RangeControls, type RangeChoice } from './RangeControls.tsx';
import { TodayBreakdown } from './TodayBreakdown.tsx';

/** The firm's attendance: how the last weeks went, and today in detail. */
export const HrmsReportSummary = () => {
  const { data: settings } = useGetHrmsSettingsQuery();
  return settings?.hrmsEnabled ? <AttendanceCards /> : null;
};

const AttendanceCards = () => {
  const { data: dashboard } = useGetAttendanceDashboardQuery(undefined, { refetchOnFocus: true });
  return (
    <div className="grid gap-4 @4xl:grid-cols-[4fr_3fr_3fr]">
      <AttendanceOverview dashboard={dashboard} />
      {dashboard && <TodayBreakdown dashboard={dashboard} />}
    </div>
  );
};

const AttendanceOverview = ({ dashboard }: { dashboard: AttendanceDashboard | undefined }) => {
  const [choice, setChoice] = useState<RangeChoice>('month');
  const [customRange, setCustomRange] = useState<DayRange>(() => presetRange('month', todayKey()));
  const [hidden, setHidden] = useState<ReadonlySet<SeriesKey>>(new Set());
  const range = choice === 'custom' ? customRange : presetRange(choice, todayKey());

  const choose = (next: RangeChoice) => {
    // The picker opens on what was shown.
    if (next === 'custom') setCustomRange(range);
    setChoice(next);
  };
  const toggle = (key: SeriesKey) => {
    const next = new Set(hidden);
    if (!next.delete(key)) next.add(key);
    setHidden(next);
  };

  return (
    <Card className="flex min-w-0 flex-col @4xl:col-span-2" classNames={{ body: 'p-0' }}>
      <CardHeader
        icon={<CalendarDays />}
        title="Attendance Overview"
        actions={
          <>
            <RangeControls
              choice={choice}
              customRange={customRange}
              onChoose={choose}
              onCustomRange={setCustomRange}
            />
            <ChartLegend hidden={hidden} onToggle={toggle} />
          </>
        }
      />
      <div className="flex flex-col gap-4 p-[18px]">
        <TodayFigures dashboard={dashboard} />
        <AttendanceTrend range={range} hidden={hidden} />
      </div>
    </Card>
  );
};

const TodayFigures = ({ dashboard }: { dashboard: AttendanceDashboard | undefined }) =>
  dashboard ? (
    <dl className="m-0 grid min-h-12 grid-cols-4 gap-3">
      <Kpi label="Total employees" value={dashboard.totalEmployees} />
      <Kpi label="Active today" value={dashboard.presentToday} tone="text-success-600" />
      <Kpi label="On leave today" value={dashboard.onLeave} tone="text-primary-600" />
      <Kpi label="Absent today" value={dashboard.absentToday} tone="text-danger-500" />
    </dl>
  ) : (
    <div className="flex min-h-12 items-center justify-center">
      <Spinner />
    </div>
  );

type KpiProps = { label: string; value: number; tone?: string };

const Kpi = ({ label, value, tone = 'text-neutral-900' }: KpiProps) => (
  <div>
    <dt className="truncate text-xs text-neutral-600">{label}</dt>
    <dd className={`m-0 text-xl font-bold ${tone}`}>{value ?? 0}</dd>
  </div>
);
