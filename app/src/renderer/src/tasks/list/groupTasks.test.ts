import { expect, test } from 'vitest';
import { aTask } from '../../testing/task.ts';
import { mapToTriageTask } from '../taskMappers.ts';
import { buildGroupedRows, toListRow } from './groupTasks.ts';

const tasks = [
  { id: '1', clientName: 'Rao Mills', dueDate: '2027-03-31T23:00:00' },
  { id: '2', clientName: null, dueDate: 'soon' },
  { id: '3', clientName: 'Rao Mills', dueDate: '2027-04-01T01:00:00' },
  { id: '4', clientName: 'Iyer & Co.' },
].map(sent => mapToTriageTask(aTask(sent)));

test.each([
  ['client', [], ['Rao Mills 2', '1', '3', '- 1', '2', 'Iyer & Co. 1', '4']],
  ['client', ['Rao Mills'], ['Rao Mills 2', '- 1', '2', 'Iyer & Co. 1', '4']],
  ['dueMonth', [], ['March 2027 1', '1', 'No due date 2', '2', '4', 'April 2027 1', '3']],
] as const)('by %s, with %j collapsed', (groupBy, collapsed, expected) => {
  const rows = buildGroupedRows(tasks, groupBy, new Set(collapsed)).map(toListRow);
  const shown = rows.map(row =>
    'groupHeader' in row ? `${row.groupHeader.label} ${row.groupHeader.count}` : row.id,
  );
  expect(shown).toEqual(expected);
});
