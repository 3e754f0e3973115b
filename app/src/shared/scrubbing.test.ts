import type { Event } from '@sentry/electron/renderer';
import { describe, expect, test } from 'vitest';
import { scrubData, scrubEvent, scrubText, toRecordedBreadcrumb } from './scrubbing.ts';

const TOKEN = 'eyJhbGciOiJSUzI1NiJ9.eyJzdWIiOiIxIn0.c2ln-bmF0dXJl';

test.each([
  ['GSTIN 27ABCDE1234F1Z5 is taken', 'GSTIN [redacted] is taken'],
  ['PAN ABCDE1234F', 'PAN [redacted]'],
  ['Aadhaar 234567890123', 'Aadhaar [redacted]'],
  ['no Aadhaar begins with 1: 134567890123', 'no Aadhaar begins with 1: 134567890123'],
  [`Bearer ${TOKEN}, expired`, 'Bearer [redacted], expired'],
  ['asha.rao+tax@example.co.in bounced', '[redacted] bounced'],
  ['GET /tasks?page=2 failed: 503', 'GET /tasks?page=2 failed: 503'],
])('%s', (text, scrubbed) => expect(scrubText(text)).toBe(scrubbed));

test('a breadcrumb keeps its field names and loses the values of the secret ones', () => {
  expect(scrubData({ Authorization: 'Basic abc', tokenCount: 3, note: 'ABCDE1234F', kept: null })).toEqual({
    Authorization: '[redacted]',
    tokenCount: 3,
    note: '[redacted]',
    kept: null,
  });
  expect(scrubData(undefined)).toBeUndefined();
});

test('a recorded breadcrumb keeps nothing nested', () => {
  const printed = { logger: 'console', level: 2, arguments: ['ABCDE1234F', { password: 'hunter2' }] };
  expect(toRecordedBreadcrumb({ category: 'console', message: 'PAN ABCDE1234F', data: printed })).toEqual({
    category: 'console',
    message: 'PAN [redacted]',
    data: { logger: 'console', level: 2 },
  });
});

describe('a report that is about to leave', () => {
  const secrets = ['hunter2', '27ABCDE1234F1Z5', 'ABCDE1234F', '234567890123', TOKEN, 'asha@example.com'];
  const nested = { cause: { config: { password: 'hunter2', rows: [{ Pan: 'x' }, ...secrets.slice(1)] } } };

  test.each<[string, Event]>([
    ['message', { message: secrets.slice(1).join(' ') }],
    ['exception', { exception: { values: [{ value: secrets.slice(1).join(' ') }, {}] } }],
    ['breadcrumbs', { breadcrumbs: [{ message: TOKEN, data: { arguments: [nested] } }] }],
    ['request', { request: { url: `https://x/?q=ABCDE1234F`, headers: { Cookie: 'hunter2' } } }],
    ['extra', { extra: { nested } }],
    ['contexts', { contexts: { ApiError: nested } }],
    ['urls', { type: 'replay_event', urls: ['morvela://app/#/clients?search=ABCDE1234F'] } as Event],
    ['spans', { spans: [{ description: 'GET /clients?search=ABCDE1234F', data: nested } as never] }],
  ])('holds no secret in its %s', (_part, event) => {
    const sent = JSON.stringify(scrubEvent(event));
    expect(secrets.filter(secret => sent.includes(secret))).toEqual([]);
    expect(sent).toContain('[redacted]');
  });

  test('may hold itself', () => {
    const extra: Record<string, unknown> = { otp: '123456' };
    extra.self = extra;
    expect(scrubEvent({ extra }).extra).toEqual({ otp: '[redacted]', self: '[circular]' });
  });
});
