import type { BulkImportJob } from '@morvela/contract/clients';
import { saveDownload } from '../../assets/saveDownload.ts';

/** Tells spreadsheets that Indian scripts may follow. */
const UTF8_MARK = '\uFEFF';
const LINE_END = '\r\n';

const TEMPLATE_HEADERS = ['PAN', 'Income Tax Password', 'GST Username', 'GST Password'];
/** Both portals, the one, the other. */
const EXAMPLE_ROWS = [
  ['ABCDE1234F', 'qzvyxk-mlnbrtzwhd', 'gstuser_mh', 'hrq-kvmtzbnd'],
  ['BCDEF2345G', 'qzvyxk-mlnbrtzwhd', '', ''],
  ['CDEFG3456H', '', 'gstuser_dl', 'hrq-kvmtzbnd'],
];

const toCsvField = (text: string) => (/["\n\r,]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** What a spreadsheet would take for a formula becomes plain text. */
const csvCell = (text: string) => toCsvField(/^[=+\-@\t\r]/.test(text) ? `'${text}` : text);

const toCsv = (rows: string[][], toCell: (text: string) => string) =>
  UTF8_MARK + rows.map(row => row.map(toCell).join(',')).join(LINE_END);

export const clientImportTemplate = () => toCsv([TEMPLATE_HEADERS, ...EXAMPLE_ROWS], toCsvField);

export const buildImportFailureCsv = (errors: BulkImportJob['errors']) =>
  toCsv(
    [
      ['Row', 'Code', 'Reason'],
      ...errors.map(({ row, code = '', errors: messages }) => [String(row), code, messages.join('; ')]),
    ],
    csvCell,
  );

export const downloadCsv = (fileName: string, text: string) =>
  saveDownload(new Blob([text], { type: 'text/csv;charset=utf-8;' }), fileName);
