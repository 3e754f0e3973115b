import './rows.css';
import { DataTable, ThemeProvider } from '@morvela/ui';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';

const columns = ['Client', 'Service', 'Period', 'Due', 'Status'].map(title => ({
  title,
  dataIndex: title,
  width: 160,
}));

const rowsOf = (count: number) =>
  Array.from({ length: count }, (_, key) => ({
    key,
    Client: `Client ${key % 977}`,
    Service: 'GSTR-1',
    Period: 'April 2027',
    Due: `${1 + (key % 28)} May`,
    Status: key % 3 ? 'Open' : 'Done',
  }));

const PlainRows = ({ rows }: { rows: ReturnType<typeof rowsOf> }) => (
  <div data-plain style={{ height: 600, overflow: 'auto' }}>
    {rows.map(row => (
      <div key={row.key} className="flex h-11">
        {columns.map(({ title }) => (
          <span key={title} className="w-40">
            {row[title as keyof typeof row]}
          </span>
        ))}
      </div>
    ))}
  </div>
);

// `?rows=100000`, and `&plain` for rows that are nothing but elements.
const asked = new URLSearchParams(location.search);
const rows = rowsOf(Number(asked.get('rows')));
const list = asked.has('plain') ? (
  <PlainRows rows={rows} />
) : (
  <ThemeProvider>
    <DataTable columns={columns} dataSource={rows} pagination={false} />
  </ThemeProvider>
);

const start = performance.now();
flushSync(() => createRoot(document.getElementById('root')!).render(list));
// The page was empty before, so the first thing that is painted is the list.
globalThis.mounted = new Promise(resolve => {
  const paints = new PerformanceObserver(list => {
    const [paint] = list.getEntriesByName('first-contentful-paint');
    if (paint) resolve(paint.startTime - start);
  });
  paints.observe({ type: 'paint', buffered: true });
});

declare global {
  /** The milliseconds until the rows were on the screen. */
  var mounted: Promise<number>;
}
