import { expect, test } from 'vitest';
import { planTurns } from './turns.ts';

const turns = (...speech: [who: string, start: number, end: number][]) =>
  planTurns(speech.map(([userId, start, end]) => ({ userId, start: start * 1000, end: end * 1000 }))).map(
    ({ userId, start, end }) => [userId, start / 1000, end / 1000],
  );

test('a turn ends where another person begins, after a pause, and within a minute', () => {
  expect(turns(['a', 0, 2], ['a', 3, 5], ['b', 6, 7], ['a', 7, 8], ['a', 12, 13])).toEqual([
    ['a', 0, 5],
    ['b', 6, 7],
    ['a', 7, 8],
    ['a', 12, 13],
  ]);
  expect(turns(['a', 0, 50], ['a', 51, 70])).toEqual([
    ['a', 0, 50],
    ['a', 51, 70],
  ]);
  expect(turns(['a', 0, 130])).toEqual([
    ['a', 0, 60],
    ['a', 60, 120],
    ['a', 120, 130],
  ]);
});

test('what is reported twice is written down once', () => {
  const reports = Array.from({ length: 100 }, (_, index): ['a', number, number] => ['a', index / 100, 130]);
  expect(turns(...reports, ['a', 50, 70], ['a', 129, 140])).toEqual([
    ['a', 0, 60],
    ['a', 60, 120],
    ['a', 120, 140],
  ]);
});
