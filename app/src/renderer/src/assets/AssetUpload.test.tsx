import { fakeBackend } from '../testing/fakeBackend.ts';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { type ComponentProps, useState } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { store } from '../store/store.ts';
import '../locales/catalogue.ts';
import { AssetUpload } from './AssetUpload.tsx';

type Props = Partial<ComponentProps<typeof AssetUpload>>;

const changes: (string | undefined)[] = [];

/** A form that holds the key of its file. */
const Form = (props: Props) => {
  const [key, setKey] = useState<string>();
  const change = (next?: string) => {
    changes.push(next);
    setKey(next);
  };
  return <AssetUpload value={key} {...props} onChange={change} />;
};

const open = (props: Props = {}) => {
  const form = (more: Props = {}) => (
    <Provider store={store}>
      <Form {...props} {...more} />
    </Provider>
  );
  const { rerender } = render(form());
  return (more: Props) => rerender(form(more));
};

afterEach(() => {
  cleanup();
  changes.length = 0;
  delete window.api;
});

const pdf = (name = 'deed.pdf', size = 8) =>
  Object.defineProperty(new File(['%PDF-1.4'], name, { type: 'application/pdf' }), 'size', { value: size });

const pick = async (file: File) => {
  const input = document.querySelector<HTMLInputElement>('input[type=file]');
  await userEvent.upload(input as HTMLInputElement, file, { applyAccept: false });
};

const storage = {
  'POST /assets/uploads/presign': { uploadId: 'up/1', uploadUrl: `${screenSettings.backendUrl}/bucket/1` },
  'PUT /bucket/1': null,
};
const answers = {
  ...storage,
  'POST /assets/uploads/up%2F1/confirm': {
    id: 'a1',
    key: 'firm/deed',
    fileName: 'partnership deed 2025.pdf',
  },
  'GET /assets/a1/read-url': { signedUrl: 'https://files/deed' },
};

test('a file is uploaded, viewed in the host and removed', async () => {
  const sent = fakeBackend(answers);
  const openViewer = vi.fn<(url: string) => Promise<void>>(async () => {});
  window.api = { assets: { openViewer } };
  open();
  expect(screen.getByText('PDF only · Max 5 MB')).toBeTruthy();

  await pick(pdf());
  expect(await screen.findByText('partnership dee...')).toBeTruthy();
  expect(changes).toEqual(['firm/deed']);

  await userEvent.click(screen.getByRole('button', { name: 'View' }));
  await waitFor(() => expect(openViewer).toHaveBeenCalledWith('https://files/deed'));
  await userEvent.click(screen.getByRole('button', { name: 'View' }));
  await waitFor(() => expect(openViewer).toHaveBeenCalledTimes(2));
  expect(sent.filter(({ name }) => name === 'GET /assets/a1/read-url')).toHaveLength(2);

  await userEvent.click(screen.getByRole('button', { name: 'Remove file' }));
  expect(changes).toEqual(['firm/deed', undefined]);
  expect(screen.getByRole('button', { name: 'Upload file' })).toBeTruthy();
});

test.each([
  { file: new File(['x'], 'notes.txt'), shown: 'Only PDF files are allowed.' },
  {
    file: new File(['PK'], 'deed.pdf', { type: 'application/pdf' }),
    shown: '“deed.pdf” is damaged, or another kind of file than its name says.',
  },
  { file: pdf('big.pdf', 5 * 1024 * 1024 + 1), shown: 'File must be 5 MB or smaller.' },
])('"$shown" before anything is sent', async ({ file, shown }) => {
  const sent = fakeBackend(answers);
  open();
  await pick(file);
  expect(await screen.findByText(shown)).toBeTruthy();
  expect(sent).toEqual([]);
});

test.each([
  { why: 'a failure', answer: {}, shown: 'Upload failed. Please try again.' },
  {
    why: 'an answer without a key',
    answer: { 'POST /assets/uploads/up%2F1/confirm': { fileName: 'deed.pdf' } },
    shown: 'Upload succeeded but no file key was returned.',
  },
])('$why leaves the form as it was', async ({ answer, shown }) => {
  fakeBackend({ ...storage, ...answer });
  open();
  await pick(pdf());
  expect(await screen.findByText(shown)).toBeTruthy();
  expect(changes).toEqual([]);
});

test('without the host a file cannot be viewed', async () => {
  fakeBackend(answers);
  open();
  await pick(pdf());
  await userEvent.click(await screen.findByRole('button', { name: 'View' }));
  expect(await screen.findByText('Could not open the uploaded file.')).toBeTruthy();
});

/** Whether the browser may do with the file what it likes: open it in the window. */
const drop = () => fireEvent.drop(screen.getByRole('button'), { dataTransfer: { files: [pdf()] } });

test('the drop zone takes a dropped file, but none while it uploads', async () => {
  const confirm = Promise.withResolvers<unknown>();
  const sent = fakeBackend({ ...answers, 'POST /assets/uploads/up%2F1/confirm': () => confirm.promise });
  open({ dropzone: true });
  expect(drop()).toBe(false);
  expect(await screen.findByText('Uploading...')).toBeTruthy();
  expect(drop()).toBe(false);
  confirm.resolve({ key: 'firm/deed', fileName: 'deed.pdf' });
  expect(await screen.findByText('deed.pdf')).toBeTruthy();
  expect(sent.filter(({ name }) => name.endsWith('presign'))).toHaveLength(1);
});

test('of two files that come in one after the other, the later one stays', async () => {
  const first = Promise.withResolvers<unknown>();
  let uploads = 0;
  fakeBackend({
    ...answers,
    'POST /assets/uploads/up%2F1/confirm': () => (uploads++ === 0 ? first.promise : { key: 'second' }),
  });
  const hand = open({ incomingFile: pdf('1.pdf') });
  await waitFor(() => expect(uploads).toBe(1));
  hand({ incomingFile: pdf('2.pdf') });
  expect(await screen.findByText('second')).toBeTruthy();
  first.resolve({ key: 'first' });
  await waitFor(() => expect(store.getState().api.mutations).toBeTruthy());
  expect(changes).toEqual(['second']);
});
