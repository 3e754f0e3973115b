// @vitest-environment node
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { screensFile } from './rendererProtocol.ts';

const root = mkdtempSync(join(tmpdir(), 'morvela-screens-'));
const folder = join(root, 'renderer');
for (const file of ['renderer/index.html', 'renderer/assets/a b.js', 'renderer-secrets/key', 'secret']) {
  mkdirSync(join(root, file, '..'), { recursive: true });
  writeFileSync(join(root, file), '');
}
afterAll(() => rmSync(root, { recursive: true }));

test.each([
  { path: '/assets/a%20b.js?v=1#x', file: 'assets/a b.js' },
  { path: '/', file: 'index.html' },
  { path: '/dashboard', file: 'index.html' },
  { path: '/assets', file: 'index.html' },
  { path: '/../secret', file: 'index.html' },
  { path: '/%2e%2e/secret', file: 'index.html' },
  { path: '/..%2fsecret', file: 'index.html' },
  { path: '/assets/..%2f..%2fsecret', file: 'index.html' },
  { path: '/..%2frenderer-secrets/key', file: 'index.html' },
  { path: '//etc/passwd', file: 'index.html' },
  { path: '/%2fetc%2fpasswd', file: 'index.html' },
  { path: '/index.html%00.js', file: 'index.html' },
])('$path serves $file', async ({ path, file }) => {
  expect(await screensFile(`morvela://app${path}`, folder)).toBe(join(folder, file));
});

test('an address that cannot be decoded is refused', async () => {
  await expect(screensFile('morvela://app/%zz', folder)).rejects.toThrow('URI malformed');
});
