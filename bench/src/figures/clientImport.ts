import { setTimeout as sleep } from 'node:timers/promises';
import { compare, timed } from '../compare.ts';
import type { Figure } from '../figure.ts';
import { addFirm, headersOf, openDatabase, servers } from '../servers.ts';

const ROWS = 10_000;

const BARE_INSERT = `
  with added as (
    insert into clients (firm_id, client_number, name, pan, source, enrichment_status)
    select $1, 'C-' || n, pan, pan, 'PORTAL', 'PENDING' from unnest($2::text[]) with ordinality as given (pan, n)
    returning firm_id, id, pan)
  insert into client_credentials (firm_id, client_id, portal_type, username, password)
  select firm_id, id, 'INCOME_TAX', pan, repeat('x', 48) from added`;

export const clientImport: Figure = {
  name: 'import',
  what: 'Clients from a file of ten thousand rows, beside a bare insert of the same',
  unit: 'ms',
  goal: { atMost: 4 },
  measure: async () => {
    const { backend } = await servers();
    const database = await openDatabase();
    const pans = Array.from(
      { length: ROWS },
      (_, n) => `ABCP${letter(n)}${String(1 + (n % 9999)).padStart(4, '0')}K`,
    );
    const file = ['PAN,Income Tax Password', ...pans.map(pan => `${pan},secret`)].join('\n');

    const importFile = async (headers: Record<string, string>) => {
      const body = new FormData();
      body.append('file', new Blob([file]), 'clients.csv');
      const answer = await fetch(`${backend}/api/clients/bulk-import`, { method: 'POST', headers, body });
      const { jobId } = await dataOf<{ jobId: string }>(answer);
      for (;;) {
        const asked = await fetch(`${backend}/api/clients/bulk-import/${jobId}`, { headers });
        const job = await dataOf<{ status: string; successfulRows: number }>(asked);
        if (job.status === 'COMPLETED') {
          if (job.successfulRows !== ROWS)
            throw new Error(`Only ${job.successfulRows} clients were imported`);
          return;
        }
        await sleep(100);
      }
    };
    return compare(
      async () => {
        const headers = headersOf(await addFirm(backend, 1));
        const time = await timed(() => importFile(headers));
        // The portals would be asked about them for minutes.
        await database.query(`delete from jobs.job where name like '%enrich-client' and state = 'created'`);
        return time;
      },
      async () => {
        const { firmId } = await addFirm(backend, 1);
        return timed(() => database.query(BARE_INSERT, [firmId, pans]));
      },
      5,
    );
  },
};

const letter = (place: number) => String.fromCodePoint('A'.codePointAt(0)! + (place % 26));

const dataOf = async <Data>(answer: Response) => {
  if (!answer.ok) throw new Error(`${answer.url} answers ${answer.status}: ${await answer.text()}`);
  return ((await answer.json()) as { data: Data }).data;
};
