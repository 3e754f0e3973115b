import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import dayjs from 'dayjs';
import { afterEach, expect, test, vi } from 'vitest';
import { FutureDatePicker } from './FutureDatePicker.tsx';
import { MetricGrid } from './MetricGrid.tsx';
import { TablePagination } from './TablePagination.tsx';

afterEach(cleanup);

test.each([
  { total: 0, page: 1, shown: 'No results' },
  { total: 5, page: 1, shown: 'Showing 1–5 of 5' },
  { total: 57, page: 3, shown: 'Showing 41–57 of 57' },
])('page $page of $total rows reads "$shown"', ({ total, page, shown }) => {
  render(<TablePagination total={total} page={page} pageSize={20} onChange={() => {}} />);
  expect(screen.getByText(shown)).toBeTruthy();
});

test('a change of page and of page size each reach the caller once', () => {
  const onChange = vi.fn<(page: number, pageSize: number) => void>();
  const { rerender } = render(<TablePagination total={57} page={1} pageSize={20} onChange={onChange} />);
  fireEvent.click(screen.getByRole('button', { name: 'Page 2' }));
  fireEvent.mouseDown(screen.getByRole('combobox'));
  fireEvent.click(screen.getByTitle('50 / page'));
  expect(onChange.mock.calls).toEqual([
    [2, 20],
    [1, 50],
  ]);

  rerender(<TablePagination loading total={57} page={1} pageSize={20} onChange={onChange} />);
  fireEvent.click(screen.getByRole('button', { name: 'Page 2' }));
  expect(onChange).toHaveBeenCalledTimes(2);
});

test('only a card that leads somewhere is a button', () => {
  const open = vi.fn<() => void>();
  render(
    <MetricGrid
      items={[
        { title: 'Overdue', value: 3, onClick: open },
        { title: 'Open', value: 9 },
      ]}
    />,
  );
  fireEvent.click(screen.getByRole('button', { name: /Overdue/ }));
  expect(open).toHaveBeenCalledOnce();
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

const isOffered = (day: dayjs.Dayjs) =>
  document.querySelector(`td[title="${day.format('YYYY-MM-DD')}"]:not(.ant-picker-cell-disabled)`) !== null;

test('a due date can be today or later, and can be taken away', async () => {
  const onChange = vi.fn<(day: string) => void>();
  const today = dayjs();
  render(<FutureDatePicker value={today.format('YYYY-MM-DD')} onChange={onChange} />);
  const input = screen.getByRole<HTMLInputElement>('textbox');
  expect(input.value).toBe(today.format('DD-MM-YYYY'));
  await userEvent.click(input);
  expect([isOffered(today.subtract(1, 'day')), isOffered(today)]).toEqual([false, true]);

  fireEvent.click(document.querySelector('.ant-picker-clear') as Element);
  expect(onChange).toHaveBeenLastCalledWith('');
});
