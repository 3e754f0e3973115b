/*
 * Checks the plain text made from messages and the lines made from each kind of source. The time
 * limit test feeds in broken markup at great length.
 */
import { expect, test } from 'vitest';
import { flattenSource } from './flattenSource.ts';
import { toPlainText } from './toPlainText.ts';

// Covers upper-case tags, scripts that vanish with their content, doubly escaped signs ("&amp;lt;"
// ends as "<"), blank lines reduced to one, and an unclosed style that swallows the rest.
test.each([
  ['<STYLE>p { }</style><p>One</p>Two<br />Three', 'One\nTwo\nThree'],
  ['<script>steal()</script><b>Dear</b>&nbsp;all', 'Dear all'],
  ['a &amp;lt; b', 'a < b'],
  ['One</p>\n\n</p>Two', 'One\n\nTwo'],
  ['Read <style>never closed', 'Read'],
])('the mail %s reads "%s"', (html, text) => {
  expect(toPlainText(html, true)).toBe(text);
});

// With the HTML flag off, tags and entities stay as typed. Runs of tabs and of blank lines still
// shrink, and the ends are trimmed.
test('a plain message keeps its signs', () => {
  expect(toPlainText(' 5 <b> &amp;\t\t6 \r\n\r\n\r\n\r\n7 ', false)).toBe('5 <b> &amp; 6 \n\n7');
});

// Each opening is repeated 200,000 times without a proper close. A pattern that rescans the rest
// from every opening would need time growing with the square of the length.
test.each(['<style>', '<style', '<script', '<', '<br '])('a mail of nothing but %s takes no time', part => {
  const start = performance.now();
  toPlainText(part.repeat(200_000) + ' '.repeat(200_000), true);
  expect(performance.now() - start).toBeLessThan(20_000);
});

// The body is one character over the limit of 2000. No recipient is given, so there is no "To"
// line either.
test('a message is told with its head, and a long one is cut', () => {
  const mail = {
    kind: 'EMAIL',
    subject: 'Returns',
    from: 'a@rao.example',
    date: '2026-03-01',
    isHtml: false,
  } as const;
  expect(flattenSource({ ...mail, body: 'x'.repeat(2001) }).lines).toEqual([
    'Subject: Returns',
    'From: a@rao.example',
    'Date: 2026-03-01',
    'Body:',
    `${'x'.repeat(2000)}… (truncated)`,
  ]);
});

// The portal and reference come before the fields, and the document comes last.
test('a notice is told with its portal and document', () => {
  const fields = [{ label: 'Section', value: '61' }];
  expect(
    flattenSource({
      kind: 'NOTICE',
      fields,
      portalType: 'GST',
      noticeRef: 'ZD27',
      documentUrl: 'https://files.example/1',
    }),
  ).toEqual({
    kind: 'NOTICE',
    lines: [
      'Portal: GST',
      'Notice reference: ZD27',
      'Section: 61',
      'Notice document: https://files.example/1',
    ],
  });
  expect(flattenSource({ kind: 'UNAVAILABLE', reason: 'Gone' })).toMatchObject({ unavailableReason: 'Gone' });
});
