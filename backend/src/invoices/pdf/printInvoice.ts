import pdfmake from 'pdfmake';
import { invoiceDocument } from './invoiceDocument.ts';
import { PDF_FONTS } from './pdfFonts.ts';
import type { PrintedInvoice } from './printedInvoice.ts';

const fontFiles = new Set(Object.values(PDF_FONTS).flatMap(({ normal, bold }) => [normal, bold]));

pdfmake.setFonts(PDF_FONTS);
pdfmake.setUrlAccessPolicy(() => false);
pdfmake.setLocalAccessPolicy(path => fontFiles.has(path));

export const printInvoice = (invoice: PrintedInvoice) =>
  pdfmake.createPdf(invoiceDocument(invoice)).getBuffer();
