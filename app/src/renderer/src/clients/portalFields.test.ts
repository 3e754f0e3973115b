import { expect, test } from 'vitest';
import {
  BASIC_FIELDS,
  CLIENT_DETAIL_FIELDS,
  EMPTY_CLIENT_DETAILS,
  PORTAL_FIELDS,
  PORTAL_LAYOUT,
} from './portalFields.ts';
import { fromPortalDate, maskAccountNumber, MASKED_ACCOUNT_REGEX, toPortalDate } from './portalFormats.ts';

test('every field of a client has one place in the form, and every value of a portal a name of its own', () => {
  const inCards = Object.values(PORTAL_LAYOUT)
    .flat()
    .flatMap(({ items }) => items.map(item => (typeof item === 'string' ? item : item.column)));
  const all = [...CLIENT_DETAIL_FIELDS, ...Object.keys(PORTAL_FIELDS)];
  expect([...BASIC_FIELDS, ...inCards].toSorted()).toEqual(all.toSorted());
  expect(Object.keys(EMPTY_CLIENT_DETAILS)).toHaveLength(59);
  const captions = Object.values(PORTAL_FIELDS).map(({ portal, caption }) => `${portal} ${caption}`);
  expect(new Set(captions).size).toBe(captions.length);
});

test('dates and account numbers are kept as the portals write them', () => {
  expect([toPortalDate('2021-04-01'), toPortalDate('2021-04'), toPortalDate('')]).toEqual([
    '01/04/2021',
    '2021-04',
    '',
  ]);
  expect([' 05/06/2019 ', '2019-06-05T10:00:00.000Z', '1/4/2021'].map(fromPortalDate)).toEqual([
    '2019-06-05',
    '2019-06-05',
    '1/4/2021',
  ]);
  expect(['1234', '123456789'].map(maskAccountNumber)).toEqual(['1234', 'XXXXX6789']);
  expect(maskAccountNumber('123456789012')).toMatch(MASKED_ACCOUNT_REGEX);
});
