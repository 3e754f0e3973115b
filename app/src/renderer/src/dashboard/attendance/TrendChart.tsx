import type { AttendanceTrendPoint } from '@morvela/contract/attendance';
import { formatDayKeyShort } from '../../hrms/formats.ts';
import { gridValues, labelEvery, recordedSegments, SERIES, type SeriesKey } from './attendanceTrend.ts';

export const CHART = { height: 168, left: 30, right: 10, top: 10, bottom: 22 } as const;

const PLOT_BOTTOM = CHART.height - CHART.bottom;
const PLOT_HEIGHT = PLOT_BOTTOM - CHART.top;

type Props = { points: AttendanceTrendPoint[]; hidden: ReadonlySet<SeriesKey>; width: number };

/** The lines, and the same figures as a table for whoever can't see them. */
export const TrendChart = ({ points, hidden, width }: Props) => {
  const visible = SERIES.filter(({ key }) => !hidden.has(key));
  const peak = Math.max(1, ...points.flatMap(point => visible.map(({ key }) => point[key])));
  const plotWidth = width - CHART.left - CHART.right;
  const xOf = (position: number) =>
    CHART.left + (points.length > 1 ? position / (points.length - 1) : 0.5) * plotWidth;
  const yOf = (value: number) => PLOT_BOTTOM - (value / peak) * PLOT_HEIGHT;
  const every = labelEvery(points.length, width);
  const segments = recordedSegments(points);

  return (
    <figure className="relative m-0">
      <svg width={width} height={CHART.height} aria-hidden className="block overflow-visible text-[10px]">
        {gridValues(peak).map(value => (
          <g key={value}>
            <line
              x1={CHART.left}
              x2={width - CHART.right}
              y1={yOf(value)}
              y2={yOf(value)}
              className="stroke-neutral-100"
            />
            <text
              x={CHART.left - 6}
              y={yOf(value)}
              textAnchor="end"
              dominantBaseline="middle"
              className="fill-neutral-500"
            >
              {value}
            </text>
          </g>
        ))}
        {points.map(
          ({ date }, position) =>
            position % every === 0 && (
              <text
                key={date}
                x={xOf(position)}
                y={CHART.height - 8}
                textAnchor="middle"
                className="fill-neutral-500"
              >
                {formatDayKeyShort(date)}
              </text>
            ),
        )}
        {visible.map(({ key, color }) =>
          segments.map(segment => {
            const places = segment.map(position => [xOf(position), yOf(points[position]![key])] as const);
            const [[x, y]] = places as [readonly [number, number]];
            return places.length === 1 ? (
              <circle key={`${key} ${x}`} cx={x} cy={y} r={2.5} fill={color} />
            ) : (
              <polyline
                key={`${key} ${x}`}
                points={places.map(place => place.join()).join(' ')}
                fill="none"
                stroke={color}
                strokeWidth={2}
                strokeLinejoin="round"
                strokeLinecap="round"
              />
            );
          }),
        )}
      </svg>
      {/* A table by itself would keep its full height, unseen. */}
      <div className="sr-only">
        <table>
          <caption>Attendance by day</caption>
          <thead>
            <tr>
              <th scope="col">Day</th>
              {visible.map(({ key, label }) => (
                <th key={key} scope="col">
                  {label}
                </th>
              ))}
            </tr>
          </thead>
          <tbody>
            {points.map(point => (
              <tr key={point.date}>
                <th scope="row">{formatDayKeyShort(point.date)}</th>
                {visible.map(({ key }) => (
                  <td key={key}>{point.hasRecord ? point[key] : '—'}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </figure>
  );
};
