import { render } from '@testing-library/react';
import { expect, test } from 'vitest';
import { linkAttachments } from './linkAttachments.tsx';

const url = 'https://files/1';

test.each([
  [['a.pdf', 'a.pdf.zip'], 'see a.pdf.zip', ['a.pdf']],
  [['a.pdf.zip', 'a.pdf'], 'see a.pdf.zip', ['a.pdf.zip']],
  [['(1) a+b.pdf'], '(1) a+b.pdf and again (1) a+b.pdf', ['(1) a+b.pdf', '(1) a+b.pdf']],
  [['a.pdf'], 'see a-pdf', []],
])('of the files %j, %j links %j', (names, text, linked) => {
  const attachments = names.map(name => ({ name, url }));
  const { container } = render(linkAttachments(text, attachments, () => {}));
  expect([...container.querySelectorAll('button')].map(link => link.textContent)).toEqual(linked);
  expect(container.textContent).toBe(text);
});
