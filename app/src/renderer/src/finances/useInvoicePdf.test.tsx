import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import { act, renderHook, waitFor } from '@testing-library/react';
import { Provider } from 'react-redux';
import { expect, test, vi } from 'vitest';
import { store } from '../store/store.ts';
import { useInvoicePdf } from './useInvoicePdf.ts';

test('an invoice’s PDF is found, shown and saved; a stored document needs no request', async () => {
  const downloadFile = vi.fn<(url: string) => Promise<void>>();
  vi.stubGlobal('api', { assets: { downloadFile } });
  let answer: unknown = refuse(503);
  const sent = fakeBackend({ 'GET /invoices/i1/download': () => answer });
  const { result } = renderHook(useInvoicePdf, {
    wrapper: ({ children }) => <Provider store={store}>{children}</Provider>,
  });
  const open = (id: string, url?: string) => act(() => result.current.openInvoicePdf(id, 'INV-7', url));

  await open('i1');
  expect(result.current).toMatchObject({
    pdfUrl: '',
    downloadError: 'Could not load the invoice PDF. Please try again.',
  });
  answer = { url: 'https://files.example/i1.pdf' };
  await open('i1');
  await waitFor(() =>
    expect(result.current).toMatchObject({ pdfUrl: 'https://files.example/i1.pdf', downloadError: '' }),
  );
  result.current.savePdfFile();
  act(() => result.current.closeInvoicePdf());
  result.current.savePdfFile();
  expect(downloadFile.mock.calls).toEqual([['https://files.example/i1.pdf']]);

  sent.splice(0);
  await open('', 'https://files.example/notice.pdf');
  expect([result.current.pdfUrl, sent]).toEqual(['https://files.example/notice.pdf', []]);
});
