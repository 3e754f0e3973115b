import type { HrmsReportQuery } from '@morvela/contract/hrReports';
import { baseApi } from '../../requests/baseApi.ts';

type ReportFile = { file: Blob; name: string };

const nameIn = (disposition: string | null) => /filename="?([^";]+)/i.exec(disposition ?? '')?.[1];

const reportExportApi = baseApi.injectEndpoints({
  endpoints: build => ({
    exportHrmsReport: build.mutation<ReportFile, HrmsReportQuery>({
      query: params => ({
        url: '/hrms/reports/export',
        params,
        responseHandler: async answer =>
          answer.ok
            ? {
                file: await answer.blob(),
                name:
                  nameIn(answer.headers.get('content-disposition')) ?? `${params.report.toLowerCase()}.csv`,
              }
            : // A gateway on the way may answer with a page of its own.
              answer.json().catch(() => ({})),
      }),
    }),
  }),
});

export const { useExportHrmsReportMutation } = reportExportApi;
