import { PassThrough } from 'node:stream';
import { expect, test, vi } from 'vitest';
import { connect } from './connection.ts';

test('answers and events find their way, however the pipe cuts them', async () => {
  const [toBrowser, fromBrowser] = [new PassThrough(), new PassThrough()];
  const openSession = connect(toBrowser, fromBrowser);
  const page = openSession('page-1');
  const heard = vi.fn<(event: object) => void>();
  page.on('Page.windowOpen', heard);

  const failing = page.send('Page.navigate', { url: 'morvela://app' });
  const version = openSession().send('Browser.getVersion');
  const answers = [
    { method: 'Page.windowOpen', sessionId: 'page-1', params: { url: 'https://example.com/₹' } },
    { id: 2, result: { product: 'Chromium' } },
    { id: 1, error: { message: 'Cannot navigate' } },
  ];
  const bytes = Buffer.from(answers.map(answer => `${JSON.stringify(answer)}\0`).join(''));
  for (const byte of bytes) fromBrowser.write(Buffer.from([byte]));

  expect(await version).toEqual({ product: 'Chromium' });
  await expect(failing).rejects.toThrow('Cannot navigate');
  expect(heard).toHaveBeenCalledExactlyOnceWith({ url: 'https://example.com/₹' });
});
