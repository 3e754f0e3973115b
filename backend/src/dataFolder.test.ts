import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openDataFolder } from './dataFolder.ts';
import { settings } from './settings.ts';
import { aFirm, callerWith } from './testing/aFirm.ts';

test('a disk that takes nothing more is named, at the start and to whoever saves', async () => {
  const person = await (await aFirm()).person('STAFF');
  const { dataFolder } = settings;
  onTestFinished(() => void (settings.dataFolder = dataFolder));
  // Nothing can be written below a file.
  settings.dataFolder = join(import.meta.filename, 'data');

  await expect(openDataFolder()).rejects.toThrow(`Morvela cannot write to ${settings.dataFolder}.`);
  const refusal = { status: 507, message: expect.stringMatching(/^Morvela cannot write to its disk/) };
  const upload = { fileName: 'a.pdf', contentType: '', size: 1 };
  expect(await person.post('/assets/uploads/presign', upload)).toMatchObject(refusal);
  const form = new FormData();
  form.append('file', new File(['ledger'], 'a.pdf'));
  expect(await person.post('/assets/upload', form)).toMatchObject(refusal);
  // Its mail would be kept on that disk.
  const forgotten = { email: 'somebody@example.in' };
  expect(await callerWith(null, null).post('/auth/forgot-password', forgotten)).toMatchObject(refusal);
});
