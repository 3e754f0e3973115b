import { expect, test } from 'vitest';
import { findPlaybook, selectPlaybook, TASK_PLAYBOOKS } from './findPlaybook.ts';

const lists = ({ preconditions, documents, portal, steps, proof }: (typeof TASK_PLAYBOOKS)[number]) => [
  preconditions,
  documents,
  portal,
  steps,
  proof,
];

test('every playbook is complete', () => {
  const sizes = TASK_PLAYBOOKS.map(playbook => [
    playbook.label.split(' — ')[0],
    lists(playbook)
      .map(items => items.length)
      .join(' '),
  ]);
  expect(Object.fromEntries(sizes)).toEqual({
    'GSTR-1 / IFF': '3 8 4 6 3',
    'GSTR-3B': '2 6 3 6 3',
    'GSTR-9 / 9C': '2 6 4 7 3',
    'GST notice': '2 5 4 6 3',
    'TDS payment': '2 4 3 6 2',
    'TDS quarterly statement': '3 5 3 6 3',
    'Form 16 / 16A': '2 4 4 6 3',
    'Form 26AS / AIS': '1 3 3 6 2',
    ITR: '3 8 4 7 3',
    'Advance tax': '1 4 3 6 2',
    'Tax audit': '4 7 3 6 3',
    'AOC-4': '4 6 3 6 3',
    'MGT-7 / MGT-7A': '2 6 3 6 3',
    'ADT-1': '2 5 3 5 2',
    'DIR-3 KYC': '2 4 3 5 2',
    EPF: '2 5 3 6 3',
    ESI: '2 5 3 6 3',
  });
});

test('no playbook holds a fee, a rate, a threshold or a due date', () => {
  const texts = TASK_PLAYBOOKS.flatMap(playbook => [playbook.what, ...lists(playbook).flat()]);
  const figure = /₹|%|\b(rs|inr|lakhs?|crores?|per ?cent|days?|weeks?)\b|\d(st|nd|rd|th)\b|\d,\d/i;
  expect(texts.filter(text => figure.test(text))).toEqual([]);
});

test.each([
  ['GST', 'GSTR-1 and GSTR-3B for March', 'GSTR-1 / IFF'],
  ['GST', 'File IFF', 'GSTR-1 / IFF'],
  ['GST', 'GSTR-1A', undefined],
  ['GST', 'gstr 3b', 'GSTR-3B'],
  ['GST', 'GSTR9C', 'GSTR-9 / 9C'],
  ['GST', 'Annual return', 'GSTR-9 / 9C'],
  ['GST', 'Reply to show cause notice', 'GST notice'],
  ['NOTICE', 'Reply to show cause notice', undefined],
  ['TDS', 'TDS return and payment', 'TDS payment'],
  ['TDS', 'Statement and certificate', 'TDS quarterly statement'],
  ['TDS', 'Form 16A', 'Form 16 / 16A'],
  ['INCOME_TAX', 'Download AIS for the ITR', 'Form 26AS / AIS'],
  ['INCOME_TAX', 'File ITR-4', 'ITR'],
  ['INCOME_TAX', 'File ITR3', undefined],
  ['INCOME_TAX', 'Self-Assessment Tax', 'Advance tax'],
  ['INCOME_TAX', 'Form 3CD', 'Tax audit'],
  ['MCA', 'AOC 4', 'AOC-4'],
  ['MCA', 'Annual return', 'MGT-7 / MGT-7A'],
  ['MCA', 'Auditor appointment', 'ADT-1'],
  ['MCA', 'kyc of Mr Rao', 'DIR-3 KYC'],
  ['LABOUR', 'PF for March', 'EPF'],
  ['LABOUR', 'PFRDA letter', undefined],
  ['LABOUR', 'ESIC', 'ESI'],
  [null, 'GSTR-3B', undefined],
])('a task of %s called "%s" gets the playbook %s', (category, title, expected) => {
  expect(findPlaybook(category, title)?.label.split(' — ')[0]).toBe(expected);
});

test('a playbook that knows the title wins over one for the whole category', () => {
  const [first, second] = TASK_PLAYBOOKS;
  const forAll = { ...first!, match: {} };
  const forTitle = { ...second!, match: { titlePattern: /audit/i } };
  expect(selectPlaybook([forAll, forTitle], 'OTHER', 'Stock audit')).toBe(forTitle);
  expect(selectPlaybook([forAll, forTitle], 'OTHER', 'Lunch')).toBe(forAll);
});
