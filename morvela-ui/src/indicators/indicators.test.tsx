import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { Alert, Breadcrumb, FilterChip, MetricCard, SearchBar, SourceChip, Tabs } from '../index.ts';

test.each([
  ['AI (Email)', 'Email'],
  ['ai(whatsApp)', 'WhatsApp'],
  ['Manual', 'Manual'],
  ['AI (Email) forwarded', 'AI (Email) forwarded'],
])('the source label "%s" shows as "%s"', (label, shown) => {
  const { container } = render(<SourceChip kind="email" label={label} />);
  expect(container.textContent).toBe(`✉ ${shown}`);
});

test('a filter chip is cleared without being pressed', async () => {
  const onClick = vi.fn<() => void>();
  const onClear = vi.fn<() => void>();
  const { rerender } = render(<FilterChip label="GST" active onClick={onClick} onClear={onClear} />);
  await userEvent.tab();
  await userEvent.keyboard('{Enter} ');
  expect(onClick).toHaveBeenCalledTimes(2);
  await userEvent.tab();
  await userEvent.keyboard('{Enter} ');
  await userEvent.click(screen.getByRole('button', { name: 'Remove filter' }));
  expect(onClear).toHaveBeenCalledTimes(3);
  expect(onClick).toHaveBeenCalledTimes(2);
  rerender(<FilterChip label="GST" onClick={onClick} onClear={onClear} />);
  expect(screen.getAllByRole('button')).toHaveLength(1);
});

test('tabs show a badge of 0 and report a press on the active one too', async () => {
  const onChange = vi.fn<(key: string) => void>();
  render(<Tabs items={[{ key: 'open', label: 'Open', badge: 0 }]} activeKey="open" onChange={onChange} />);
  await userEvent.click(screen.getByRole('button', { name: 'Open 0' }));
  expect(onChange).toHaveBeenCalledExactlyOnceWith('open');
});

test('a search can be cleared once it holds text, and goes on from there', async () => {
  const onChange = vi.fn<(text: string) => void>();
  const { rerender } = render(<SearchBar value="" onChange={onChange} />);
  expect(screen.queryByRole('button')).toBeNull();
  rerender(<SearchBar value="Rao" onChange={onChange} />);
  await userEvent.click(screen.getByRole('button', { name: 'Clear search' }));
  expect(onChange).toHaveBeenCalledExactlyOnceWith('');
  expect(document.activeElement).toBe(screen.getByPlaceholderText('Search…'));
});

test('the last step of a trail is where one is, not a way there', () => {
  const onClick = vi.fn<() => void>();
  render(
    <Breadcrumb items={[{ label: 'Clients', onClick }, { label: 'Tasks' }, { label: 'GST', onClick }]} />,
  );
  expect(screen.getAllByRole('button').map(button => button.textContent)).toEqual(['Clients']);
});

test('a dismissed alert is gone before its caller hears of it', async () => {
  const onClose = vi.fn<() => void>();
  const { rerender } = render(<Alert type="error" message="Not saved" onClose={onClose} />);
  expect(screen.queryByRole('button')).toBeNull();
  rerender(<Alert type="error" message="Not saved" onClose={onClose} closable />);
  await userEvent.click(screen.getByRole('button', { name: 'Dismiss' }));
  expect(onClose).toHaveBeenCalledOnce();
  expect(screen.queryByRole('alert')).toBeNull();
});

test('a metric shows its subtitle rather than its trend, and a trend only with its value', () => {
  const { container, rerender } = render(
    <MetricCard title="Open" value={7} subtitle="today" trend="up" trendValue="+2" />,
  );
  expect(container.textContent).toBe('Open7today');
  rerender(<MetricCard title="Open" value={7} trend="up" />);
  expect(container.textContent).toBe('Open7');
});
