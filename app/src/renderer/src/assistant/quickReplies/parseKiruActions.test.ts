import { expect, test } from 'vitest';
import { actionBarState, parseKiruActions, type QuickReplyAction } from './parseKiruActions.ts';

const FOOTER = '**Reply "yes" to create this task**';
const marker = (actions: unknown, rest: object = {}) =>
  `<!--kiru-actions:${JSON.stringify({ v: 1, actions, ...rest })}-->`;
const yes = { id: 'yes', label: 'Create it', text: 'yes' };
const above = (head: string) => parseKiruActions(`${head}\n${marker([yes])}`).body;
const parse = (...actions: unknown[]) => parseKiruActions(`Shall I?\n${marker(actions)}`).actions;

test('the marker never shows while it arrives, and its buttons replace the footer once it is whole', () => {
  const last = marker([yes], { kind: 'confirm' });
  const arriving = (length: number) =>
    parseKiruActions(`Shall I?\n\n${FOOTER}\n${last.slice(0, length)}`).body;
  expect(arriving(3)).toBe(`Shall I?\n\n${FOOTER}\n<!-`);
  expect(arriving(4)).toBe(`Shall I?\n\n${FOOTER}`);
  expect(arriving(16)).toBe(`Shall I?\n\n${FOOTER}`);
  expect(arriving(17)).toBe('Shall I?');
  expect(arriving(last.length - 1)).toBe('Shall I?');
  expect(parseKiruActions(`Shall I?\n\n${FOOTER}\n  ${last}\n\n`)).toEqual({
    body: 'Shall I?',
    actions: [yes],
    kind: 'confirm',
  });
});

test.each([
  ['another version', marker([yes], { v: '1' }), FOOTER],
  ['no list', marker('yes'), FOOTER],
  ['no JSON', '<!--kiru-actions:{-->', FOOTER],
  ['no usable action', marker([null, [], { id: 'x', label: 'Neither' }]), FOOTER],
  ['text after the marker', `${marker([yes])}\nBye`, `${FOOTER}\n${marker([yes])}\nBye`],
  ['an ordinary comment', '<!-- note -->', `${FOOTER}\n<!-- note -->`],
])('with %s there are no buttons, and the footer stays', (_fault, end, body) => {
  expect(parseKiruActions(`${FOOTER}\n${end}`)).toEqual({ body });
});

test('only a footer right above the marker goes, and only one that asks for this task', () => {
  expect(above('> _reply ‘yes’ to create this task_')).toBe('> _reply ‘yes’ to create this task_');
  expect(above('> _reply yes to  create this task now._')).toBe('');
  expect(above('Reply yes to create this tasks')).toBe('Reply yes to create this tasks');
  expect(above(`${FOOTER}\nReally`)).toBe(`${FOOTER}\nReally`);
});

test('an action is taken as far as it is sound', () => {
  expect(
    parse({ id: 'a', label: ` ${'l'.repeat(50)}`, text: ' one\ntwo ', style: 'loud', focus: 1 }),
  ).toEqual([{ id: 'a', label: 'l'.repeat(40), text: 'one two' }]);
  expect(parse({ id: 'a', label: 'Other', focus: true, style: 'danger' })).toEqual([
    { id: 'a', label: 'Other', focus: true, style: 'danger' },
  ]);
  const refused = [
    { ...yes, id: '' },
    { ...yes, id: 'i'.repeat(65) },
    { ...yes, label: '\n' },
    { ...yes, text: null },
    { ...yes, text: 't'.repeat(121) },
    { ...yes, text: ' ' },
  ];
  expect(parse(...refused)).toBeUndefined();
});

test('the first six count, and of two with the same id the first', () => {
  const numbered = Array.from({ length: 8 }, (_, i) => ({ ...yes, id: `${i}` }));
  expect(parse(numbered[0], { ...numbered[0], text: 'no' }, ...numbered.slice(1))).toEqual(
    numbered.slice(0, 6),
  );
});

test('a bar takes one reply to the last answer, and shows which was given', () => {
  const actions: QuickReplyAction[] = [{ id: 'write', label: 'Write', focus: true }, yes];
  const asked = { actions, isLast: true, isBusy: false, isError: false };
  expect(actionBarState(asked)).toEqual({ active: true, selectedId: undefined });
  expect(actionBarState({ ...asked, usedId: 'write' })).toEqual({ active: false, selectedId: 'write' });
  expect(actionBarState({ ...asked, isBusy: true }).active).toBe(false);
  expect(actionBarState({ ...asked, isError: true }).active).toBe(false);
  expect(actionBarState({ ...asked, isLast: false, nextUserText: ' YES\n' })).toEqual({
    active: false,
    selectedId: 'yes',
  });
});
