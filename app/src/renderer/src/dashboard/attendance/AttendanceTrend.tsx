import { Empty, Spinner } from '@morvela/ui';
import { ChartLine } from 'lucide-react';
import { type ReactNode, useMemo } from 'react';
import { apiErrorMessage } from '../../requests/apiErrors.ts';
import { useGetAttendanceTrendQuery } from '../../hrms/hrmsApi.ts';
import { type DayRange, isValidRange, plottableTrend, type SeriesKey } from './attendanceTrend.ts';
import { CHART, TrendChart } from './TrendChart.tsx';
import { useMeasuredWidth } from './useMeasuredWidth.ts';

const FALLBACK_WIDTH = 640;

type Props = { range: DayRange; hidden: ReadonlySet<SeriesKey> };

/** The trend over a range, or in words why there is none. */
export const AttendanceTrend = ({ range, hidden }: Props) => {
  const isValid = isValidRange(range);
  const { currentData: trend, isFetching, error } = useGetAttendanceTrendQuery(range, { skip: !isValid });
  const points = useMemo(() => plottableTrend(trend ?? []), [trend]);
  const [attach, width] = useMeasuredWidth();

  const content = (): ReactNode => {
    if (!isValid) return 'Choose a start date on or before the end date.';
    if (isFetching && !trend) return <Spinner />;
    if (!trend && error) return apiErrorMessage(error, "Couldn't load the attendance trend.");
    if (!trend?.some(point => point.isWorkingDay)) return 'No working days in this range.';
    if (!points.some(point => point.hasRecord)) {
      return (
        <Empty
          className="py-0"
          image={<ChartLine size={22} className="text-neutral-400" aria-hidden />}
          description="No attendance data available yet"
        >
          Your attendance trends will appear here as check-ins are recorded.
        </Empty>
      );
    }
    return <TrendChart points={points} hidden={hidden} width={width || FALLBACK_WIDTH} />;
  };

  return (
    <div
      ref={attach}
      style={{ height: CHART.height }}
      className="flex items-center justify-center text-center text-[13px] text-neutral-500"
    >
      {content()}
    </div>
  );
};
