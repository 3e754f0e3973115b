/** Where a running import of clients shows its dialog and progress. */
export const BulkImportHost = () => null;
