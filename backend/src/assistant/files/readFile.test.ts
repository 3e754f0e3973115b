import type { AssetRecord, PresignedUpload } from '@morvela/contract/assets';
import type { ExtractedText } from '@morvela/contract/assistant';
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { settings } from '../../settings.ts';
import { aFirm, type TestPerson } from '../../testing/aFirm.ts';
import { aLanguageModel } from '../../testing/aLanguageModel.ts';

const MB = 1024 * 1024;
const REGISTER = 'Supplier,Tax\nNandi Transport,3960';

const upload = async (person: TestPerson, path: string) => {
  const file = { fileName: 'Register.csv', contentType: 'text/csv', size: REGISTER.length };
  const { data } = await person.post<PresignedUpload>(`${path}/presign`, file);
  await fetch(data.uploadUrl, { method: 'PUT', body: REGISTER, headers: data.headers });
  return data.uploadId;
};

test('a file for the assistant is read and not kept', async () => {
  const person = await (await aFirm()).person('STAFF');
  const id = await upload(person, '/chat/attachments/uploads');
  const confirm = () => person.post<ExtractedText>(`/chat/attachments/uploads/${id}/confirm`);
  expect((await confirm()).data).toEqual({ text: REGISTER });
  expect(existsSync(join(settings.dataFolder, 'files', id.slice(0, 2), id))).toBe(false);
  expect(await confirm()).toMatchObject({ status: 404 });

  const form = new FormData();
  form.append('file', new File([REGISTER], 'Register.csv'));
  expect((await person.post('/chat/attachments/extract', form)).data).toEqual({ text: REGISTER });
});

test('too large a file is refused, and a file of the firm is no file for the assistant', async () => {
  const person = await (await aFirm()).person('STAFF');
  const large = { fileName: 'a.pdf', contentType: '', size: 5 * MB + 1 };
  expect(await person.post('/chat/attachments/uploads/presign', large)).toMatchObject({
    status: 413,
    message: 'The file is too large. The limit is 5 MB.',
  });
  const form = new FormData();
  form.append('file', new File([new Uint8Array(5 * MB + 1)], 'a.txt'));
  expect(await person.post('/chat/attachments/extract', form)).toMatchObject({ status: 413 });

  const id = await upload(person, '/assets/uploads');
  await person.post<AssetRecord>(`/assets/uploads/${id}/confirm`);
  expect(await person.post(`/chat/attachments/uploads/${id}/confirm`)).toMatchObject({ status: 404 });
  expect(await person.get(`/assets/${id}/read-url`)).toMatchObject({ status: 200 });
});

const scan = (() => {
  const page = '<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>';
  const objects = ['<</Type/Catalog/Pages 2 0 R>>', '<</Type/Pages/Kids[3 0 R]/Count 1>>', page];
  return `%PDF-1.4\n${objects.map((text, index) => `${index + 1} 0 obj${text}endobj`).join('\n')}\ntrailer<</Root 1 0 R>>`;
})();

test.each([
  { what: 'a picture', name: 'Challan.png', type: 'image/png', bytes: 'pixels' },
  { what: 'a scanned PDF', name: 'Challan.pdf', type: 'application/pdf', bytes: scan },
])('$what says something only to a language model that sees it', async ({ name, type, bytes }) => {
  const person = await (await aFirm()).person('STAFF');
  const read = async () => {
    const form = new FormData();
    form.append('file', new File([bytes], name, { type }));
    return (await person.post('/chat/attachments/extract', form)).data;
  };
  expect(await read()).toEqual({ text: '' });
  const requests = await aLanguageModel([{ content: 'Challan 281' }]);
  expect(await read()).toEqual({ text: 'Challan 281' });
  const picture = `data:${type};base64,${Buffer.from(bytes).toString('base64')}`;
  expect(JSON.stringify(requests)).toContain(picture);
});
