import { Card, cn } from '@morvela/ui';
import { ListTodo } from 'lucide-react';
import { Bar } from './Bar.tsx';
import { CardHeader } from './CardHeader.tsx';
import type { TaskMetric } from './taskKpis.ts';

const TONE: Readonly<Record<TaskMetric['key'], { text: string; fill: string }>> = {
  total: { text: 'text-neutral-900', fill: 'bg-primary-600' },
  overdue: { text: 'text-danger-500', fill: 'bg-danger-400' },
  critical: { text: 'text-danger-500', fill: 'bg-danger-400' },
  high: { text: 'text-attention-500', fill: 'bg-attention-400' },
};

const LEAST_VISIBLE_PERCENT = 3;

const shareText = ({ count, percent }: TaskMetric) =>
  `${count > 0 && percent === 0 ? '<1' : percent}% of open`;

const barPercent = ({ count, percent }: TaskMetric) =>
  count > 0 ? Math.max(LEAST_VISIBLE_PERCENT, percent) : 0;

type Props = { metrics: TaskMetric[]; isLoading: boolean; className?: string };

export const TaskMetricsCard = ({ metrics, isLoading, className }: Props) => (
  <Card className={cn('flex flex-col', className)} classNames={{ body: 'flex flex-1 flex-col p-0' }}>
    <CardHeader icon={<ListTodo />} title="Tasks" />
    <div className="@container flex flex-1 flex-col justify-center p-[18px]">
      <dl className="m-0 grid grid-cols-2 gap-x-5 gap-y-4 sm:grid-cols-4">
        {metrics.map(metric => (
          <Metric key={metric.key} metric={metric} isLoading={isLoading} />
        ))}
      </dl>
    </div>
  </Card>
);

const Metric = ({ metric, isLoading }: { metric: TaskMetric; isLoading: boolean }) => {
  const tone = TONE[metric.key];
  return (
    <div className="flex min-w-0 flex-col">
      <dt className="flex items-center gap-1.5 text-xs font-medium text-neutral-600">
        <span className={cn('size-2 shrink-0 rounded-full', tone.fill)} />
        {metric.label}
      </dt>
      <dd className="m-0 mt-1 flex flex-1 flex-col justify-between gap-2">
        {/* Side by side where there is room for it. */}
        <div className="flex flex-col gap-x-1.5 @lg:flex-row @lg:flex-wrap @lg:items-baseline">
          <span className={cn('text-[26px] leading-[1.1] font-bold', tone.text)}>
            {isLoading ? '—' : metric.count}
          </span>
          {metric.key !== 'total' && (
            // Its line is kept free while the figure is on its way.
            <span className="min-h-4 text-xs whitespace-nowrap text-neutral-500">
              {!isLoading && shareText(metric)}
            </span>
          )}
        </div>
        <Bar percent={isLoading ? 0 : barPercent(metric)} fillClassName={tone.fill} />
      </dd>
    </div>
  );
};
