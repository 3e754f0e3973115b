import { useState } from 'react';
import { downloadAddress } from '../assets/downloadAddress.ts';
import { financesTexts } from '../locales/enFinances.ts';
import { useLazyDownloadInvoiceQuery } from './invoicesApi.ts';

/** What `InvoicePdfModal` shows, for any screen that opens PDFs in it. */
export const useInvoicePdf = () => {
  const { t } = financesTexts;
  const [findAddress, { isFetching: isDownloading }] = useLazyDownloadInvoiceQuery();
  const [pdfUrl, setPdfUrl] = useState('');
  const [fileLabel, setFileLabel] = useState('invoice');
  const [downloadError, setDownloadError] = useState('');

  /** With the address of a stored document at hand, nothing is asked for. */
  const openInvoicePdf = async (invoiceId: string, label: string, existingUrl?: string) => {
    setDownloadError('');
    const url = existingUrl ?? (await findAddress(invoiceId)).data;
    if (!url) {
      setDownloadError(t('pdf.openFailed'));
      return;
    }
    setPdfUrl(url);
    setFileLabel(label);
  };
  return {
    pdfUrl,
    isDownloading,
    downloadError,
    clearError: () => setDownloadError(''),
    openInvoicePdf,
    closeInvoicePdf: () => setPdfUrl(''),
    savePdfFile: () => {
      if (pdfUrl) downloadAddress(pdfUrl, `${fileLabel}.pdf`);
    },
  };
};
