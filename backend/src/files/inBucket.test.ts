import type { AssetRecord, PresignedUpload } from '@morvela/contract/assets';
import { Readable } from 'node:stream';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { storeMadeFile } from '../assets/madeFiles.ts';
import { settings } from '../settings.ts';
import { aBucket } from '../testing/aBucket.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { fileStore, openFileStore } from './fileStore.ts';

let bucket: Awaited<ReturnType<typeof aBucket>>;

const useStore = (url: string | null) => {
  settings.fileStoreUrl = url;
  return openFileStore();
};

beforeAll(async () => {
  await aFirm();
  bucket = await aBucket();
  await useStore(bucket.url);
});
afterAll(async () => {
  await useStore(null);
  await bucket.stop();
});

const startUpload = async (person: TestPerson, size: number) => {
  const file = { fileName: 'विलेख "1".pdf', contentType: 'application/pdf', size };
  const { data } = await person.post<PresignedUpload>('/assets/uploads/presign', file);
  const send = (body: string, headers = data.headers) =>
    fetch(data.uploadUrl, { method: 'PUT', body, headers }).then(({ status }) => status);
  const confirm = () => person.post<AssetRecord>(`/assets/uploads/${data.uploadId}/confirm`);
  return { ...data, send, confirm };
};

const open = async (person: TestPerson, id = '') => {
  const { data } = await person.get<{ url: string }>(`/assets/${id}/read-url`);
  return fetch(data.url);
};

test('windows send files to the store and fetch them from it, and what was confirmed stays as it is', async () => {
  const person = await (await aFirm()).person();
  const upload = await startUpload(person, 4);
  expect(new URL(upload.uploadUrl).host).toBe(new URL(bucket.url).host);
  expect(await upload.confirm()).toMatchObject({ status: 409 });
  expect(await upload.send('longer')).toBe(403);
  expect(await upload.send('page', { 'content-type': 'text/html' })).toBe(403);
  expect(await upload.send('deed')).toBe(200);
  expect(await upload.confirm()).toMatchObject({ status: 200, data: { size: 4 } });

  expect(await upload.send('FAKE')).toBe(200);
  expect(await upload.confirm()).toMatchObject({ status: 200 });
  const file = await open(person, upload.uploadId);
  expect(new URL(file.url).host).toBe(new URL(bucket.url).host);
  expect(await file.text()).toBe('deed');
  expect(Object.fromEntries(file.headers)).toMatchObject({
    'content-type': 'application/pdf',
    'content-disposition': expect.stringMatching(/^inline; filename=.*%E0%A4%B5/),
  });
});

test('files that come through the backend or from it lie in the store too', async () => {
  const firm = await aFirm();
  const person = await firm.person();
  const form = new FormData();
  form.append('file', new File(['<html>'], 'page.html', { type: 'text/html' }));
  const { data: page } = await person.post<AssetRecord>('/assets/upload', form);
  // A page of a stranger's making is never shown as one.
  expect((await open(person, page.id)).headers.get('content-disposition')).toMatch(/^attachment/);

  const made = await storeMadeFile(firm, {
    fileName: 'clients.csv',
    mimeType: 'text/csv',
    bytes: Readable.from(['a,b']),
    forUserId: person.id,
  });
  expect(await (await open(person, made.id)).text()).toBe('a,b');
});

test('what is removed or was sent in vain leaves the store', async () => {
  const person = await (await aFirm()).person();
  const [removed, leftOver] = [await startUpload(person, 4), await startUpload(person, 4)];
  await Promise.all([removed.send('deed'), leftOver.send('deed')]);
  await removed.confirm();
  await fileStore().remove(removed.uploadId);
  await fileStore().direct?.removeLeftovers(new Date(Date.now() - 60_000));
  expect(await fileStore().settle(leftOver.uploadId, 4)).toBe(4);
  await leftOver.send('deed');
  await fileStore().remove(leftOver.uploadId);
  await leftOver.send('deed');
  await fileStore().direct?.removeLeftovers(new Date(Date.now() + 60_000));
  for (const { uploadId } of [removed, leftOver]) expect(await fileStore().settle(uploadId, 4)).toBeNull();
});

test('while the store is away files are refused for a moment, and no start goes by without it', async () => {
  const person = await (await aFirm()).person();
  const upload = await startUpload(person, 4);
  await upload.send('deed');
  await bucket.goAway();
  expect(await upload.confirm()).toMatchObject({
    status: 503,
    message: expect.stringContaining('try again'),
  });
  await expect(openFileStore()).rejects.toThrow(/bucket "morvela" cannot be used at 127\.0\.0\.1/);
  await bucket.comeBack();
  expect(await upload.confirm()).toMatchObject({ status: 200 });
  await expect(useStore('morvela')).rejects.toThrow('must look like');
  await expect(useStore(`${bucket.url}-other`)).rejects.toThrow('cannot be used');
});
