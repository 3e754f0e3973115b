import { expect, test } from 'vitest';
import { isTangled, textOfMail } from './textOfMail.ts';

test('a page is read line by line, without what nobody sees of it', () => {
  const page = `<title>No</title><style>p {}</style><p>Hello&nbsp;&amp; &eacute;
    <b>you</b><br>next<table><tr><td>a<td>b</table><svg/>after<svg><text>no</text></svg> the end`;
  expect(textOfMail(page)).toBe('Hello & é you\nnext\n\na\tb\nafter the end');
});

test.each([
  [true, '<div>'.repeat(100_000)],
  [true, `${'<a>'.repeat(80_000)}${'</b>'.repeat(60_000)}`],
  [true, '<tr><td>1</td></tr>'.repeat(30_000)],
  [false, '<div><p>1<br>2</div>'.repeat(10_000)],
  [false, `<ul>${'<li>1'.repeat(20_000)}</ul>`],
  [false, '<td>1'.repeat(90_000)],
])('whether a page would keep its reader waiting: %s', (isIt, page) => {
  expect(isTangled(page)).toBe(isIt);
  // A quick look at each tag takes a fraction of this, whatever is within what.
  const before = process.cpuUsage();
  textOfMail(page);
  expect(process.cpuUsage(before).user / 1000).toBeLessThan(3000);
});
