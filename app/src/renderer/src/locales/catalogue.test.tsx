import { render } from '@testing-library/react';
import { Trans } from 'react-i18next';
import { expect, test } from 'vitest';
import { i18n } from './catalogue.ts';
import { clientsTexts } from './enClients.ts';
import { commonTexts } from './enCommon.ts';
import { forumTexts } from './enForum.ts';
import { hrmsTexts } from './enHrms.ts';
import { taskTriageTexts } from './enTaskTriage.ts';
import { userManagementTexts } from './enUserManagement.ts';
import { widgetsTexts } from './enWidgets.ts';

const { t: common } = commonTexts;
const { t: clients } = clientsTexts;
const { t: forum } = forumTexts;
const { t: hrms } = hrmsTexts;
const { t: taskTriage } = taskTriageTexts;
const { t: userManagement } = userManagementTexts;
const { t: widgets } = widgetsTexts;

test.each([
  ['none', taskTriage('triage.quickFilters.groupTasks', { count: 0 }), '0 tasks'],
  ['one, by the bare key', widgets('profileCompletion.missingCount', { count: 1 }), '1 action remaining'],
  ['two', widgets('profileCompletion.missingCount', { count: 2 }), '2 actions remaining'],
  ['one without a number', forum('comment.showMore', { count: 1 }), 'Show 1 more comment'],
  ['three', hrms('attendance.records.recordCount', { count: 3 }), '3 records'],
])('a count of %s takes its own form', (_count, text, expected) => {
  expect(text).toBe(expected);
});

test('a default shows only where the catalogue has no text, and values stay as typed', () => {
  expect(common('confirm.title', 'Please confirm')).toBe('Please confirm');
  expect(common('app.loading', 'Wait')).toBe('Loading…');
  expect(common('no.such', { defaultValue: 'Hello {{name}}', name: '<A & B>' })).toBe('Hello <A & B>');
});

test('lists and maps are read whole, also where their keys hold separators', () => {
  expect(clients('profile.notices.dateRangePlaceholder', { returnObjects: true })).toHaveLength(2);
  const rights = userManagement('permissionsModal.catalog', { returnObjects: true, nsSeparator: false });
  expect(rights['hrms:attendance:view.own'].label).toBe('View own attendance');
});

test.each(['Rao <b>&</b> Sons', '</strong>Rao', 'Rao &amp; {{name}}'])('%s stays as typed in bold', name => {
  const { container } = render(
    <Trans
      ns="userManagement"
      i18nKey="profile.deactivateModal.confirm"
      values={{ name }}
      components={{ strong: <strong /> }}
    />,
  );
  expect(container.querySelector('strong')?.textContent).toBe(name);
});

/** These must not compile: the type check fails when one of them does. */
export const mistakes = () => [
  // @ts-expect-error No such namespace.
  i18n.getFixedT('en', 'client'),
  // @ts-expect-error No such text.
  forum('comment.showLess.now'),
  // @ts-expect-error The text has a place for a count.
  taskTriage('triage.quickFilters.groupTasks'),
];
