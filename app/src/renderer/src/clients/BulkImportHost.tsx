/** Where a running import of clients will show its dialog and progress. */
export const BulkImportHost = () => null;
