import { render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { DataTable, KanbanBoard, KanbanCard, MessageListItem, TaskRow, Timeline } from '../index.ts';

const upTo = (count: number) => Array.from({ length: count }, (_, index) => index + 1);

test('a timeline shows its first entries and more on request', async () => {
  const items = upTo(12).map(number => ({ content: `Event ${number}.` }));
  render(<Timeline items={items} pageSize={5} />);
  await userEvent.click(screen.getByRole('button', { name: 'Show 7 more' }));
  expect(screen.getAllByText(/^Event/)).toHaveLength(10);
  await userEvent.click(screen.getByRole('button', { name: 'Show 2 more' }));
  expect(screen.getAllByText(/^Event/)).toHaveLength(12);
  expect(screen.queryByRole('button')).toBeNull();
});

const pressCard = vi.fn<() => void>();
const pressInner = vi.fn<() => void>();
const inner = (
  <button
    onClick={event => {
      event.stopPropagation();
      pressInner();
    }}
  >
    Inner
  </button>
);

const rows = {
  card: <KanbanCard title="GST" footerRight={inner} onClick={pressCard} />,
  'task row': <TaskRow title="GST" meta={inner} priority="high" onClick={pressCard} />,
  message: <MessageListItem sender="GST" preview="" time={inner} onClick={pressCard} />,
};

test.each(Object.entries(rows))(
  'a %s with an action is pressed like a button, and leaves keys to the buttons inside it',
  async (_, row) => {
    pressCard.mockClear();
    pressInner.mockClear();
    render(row);
    await userEvent.tab();
    await userEvent.keyboard('{Enter} ');
    expect(pressCard).toHaveBeenCalledTimes(2);
    await userEvent.tab();
    await userEvent.keyboard('{Enter} ');
    expect(pressInner).toHaveBeenCalledTimes(2);
    expect(pressCard).toHaveBeenCalledTimes(2);
  },
);

test('a card without an action is no button', () => {
  render(<KanbanCard title="GST" />);
  expect(screen.queryByRole('button')).toBeNull();
});

const cards = (count: number) => upTo(count).map(number => <i key={number}>card</i>);

test('a column of thousands draws only its first cards; a short one draws all', () => {
  const { rerender } = render(
    <KanbanBoard columns={[{ key: 'a', title: 'Open', count: 0, cards: cards(5000) }]} />,
  );
  expect(screen.getAllByText('card').length).toBeLessThan(100);
  expect(screen.getByText('0')).toBeDefined();
  rerender(<KanbanBoard columns={[{ key: 'a', title: 'Open', cards: cards(100) }]} />);
  expect(screen.getAllByText('card')).toHaveLength(100);
});

test('a table has a pager with all its controls, unless the caller sets one', () => {
  const clients = upTo(30).map(id => ({ id }));
  const columns = [{ title: 'Id', dataIndex: 'id' }];
  const { rerender } = render(<DataTable rowKey="id" columns={columns} dataSource={clients} />);
  expect(screen.getByText(/Go to/)).toBeDefined();
  rerender(<DataTable rowKey="id" columns={columns} dataSource={clients} pagination={{ pageSize: 5 }} />);
  expect(screen.getAllByRole('row')).toHaveLength(6);
  expect(screen.queryByText(/Go to/)).toBeNull();
  rerender(<DataTable rowKey="id" columns={columns} dataSource={clients} pagination={false} />);
  expect(screen.getAllByRole('row')).toHaveLength(31);
});

test('a message row shows only what it is given', () => {
  const { container, rerender } = render(
    <MessageListItem compact sender="Asha" subject="Invoice" preview="" time="now" count={1} />,
  );
  expect(container.textContent).toBe('AshanowInvoice');
  rerender(
    <MessageListItem
      sender="Asha"
      preview="Hello"
      time="now"
      count={2}
      unread
      hideSource
      source={{ kind: 'email', label: 'Email' }}
      taskNumber="T-1"
    />,
  );
  expect(container.textContent).toBe('Asha2UnreadnowHelloT-1');
  expect(screen.getByTitle('2 messages')).toBeDefined();
  expect(screen.getByTitle('Converted to task T-1')).toBeDefined();
});
