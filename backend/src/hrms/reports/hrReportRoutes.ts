import { hrmsReportQuery } from '@morvela/contract/hrReports';
import { CSV_START, CSV_TYPE, csvLine } from '../../files/csvLine.ts';
import type { App } from '../../http/app.ts';
import { listReports, runHrmsReport } from './hrReports.ts';

export const hrReportRoutes = (app: App) => {
  const viewing = { right: 'hrms:reports:view', screen: 'hrms:view' } as const;
  app.get('/hrms/reports/catalog', { config: viewing }, async () => ({ data: listReports() }));
  app.get(
    '/hrms/reports',
    { config: viewing, schema: { querystring: hrmsReportQuery } },
    async ({ member, query }) => ({ data: await runHrmsReport(member, query) }),
  );
  app.get(
    '/hrms/reports/export',
    {
      config: { right: 'hrms:reports:export', screen: 'hrms:reports:view', area: 'hrms:view' },
      schema: { querystring: hrmsReportQuery },
    },
    async ({ member, query }, reply) => {
      const { columns, rows } = await runHrmsReport(member, query);
      const lines = rows.map(row => csvLine(columns.map(({ key }) => row[key])));
      return reply
        .headers({
          'content-type': CSV_TYPE,
          'content-disposition': `attachment; filename="${query.report.toLowerCase()}.csv"`,
        })
        .send(CSV_START + csvLine(columns.map(({ label }) => label)) + lines.join(''));
    },
  );
};
