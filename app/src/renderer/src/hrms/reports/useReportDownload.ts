import type { HrmsReportQuery } from '@morvela/contract/hrReports';
import { useState } from 'react';
import { saveDownload } from '../../assets/saveDownload.ts';
import { type ApiError, apiErrorMessage } from '../../requests/apiErrors.ts';
import { useExportHrmsReportMutation } from './reportExportApi.ts';

const failureText = (error: unknown) => {
  const { status } = error as ApiError;
  return apiErrorMessage(
    error,
    typeof status === 'number' ? `Export failed (${status})` : 'Could not download the report',
  );
};

/** Saves a report as a CSV file. */
export const useReportDownload = () => {
  const [exportReport, { isLoading: isDownloading }] = useExportHrmsReportMutation();
  const [error, setError] = useState('');
  const download = async (report: HrmsReportQuery) => {
    setError('');
    const answer = await exportReport(report);
    if (answer.error) setError(failureText(answer.error));
    else saveDownload(answer.data.file, answer.data.name);
  };
  return { download, isDownloading, error, clearError: () => setError('') };
};
