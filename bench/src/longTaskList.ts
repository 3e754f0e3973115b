import { addFirm, headersOf, openDatabase, servers } from './servers.ts';

const TASKS = 100_000;
export const PAGE_SIZE = 20;
export const LAST_PAGE = TASKS / PAGE_SIZE;

const ADD_TASKS = `
  insert into tasks (firm_id, number, title, category, priority, status, due_on, created_by_user_id, assigned_to_user_id)
  select m.firm_id, n, 'GSTR-1 of client ' || n % 977,
    (enum_range(null::task_category))[1 + n % 7], (enum_range(null::task_priority))[1 + n % 4],
    (enum_range(null::task_status))[1 + n % 5], date '2027-01-01' + n % 365, m.user_id, m.user_id
  from generate_series(1, ${TASKS}) n
  join (select *, row_number() over () as place from members where firm_id = $1) m on m.place = 1 + n % 20`;

let prepared: ReturnType<typeof prepare> | undefined;

/** A firm with a hundred thousand tasks, and a bare connection to its database. */
export const longTaskList = () => (prepared ??= prepare());

const prepare = async () => {
  const { backend } = await servers();
  const firm = await addFirm(backend, 20);
  const database = await openDatabase();
  await database.query(ADD_TASKS, [firm.firmId]);
  await database.query('vacuum analyze tasks');

  const headers = headersOf(firm);
  const readPage = async (page: number) => {
    const answer = await fetch(`${backend}/api/tasks?page=${page}&limit=${PAGE_SIZE}`, { headers });
    const { data, meta } = (await answer.json()) as { data: unknown[]; meta: { total: number } };
    if (data.length !== PAGE_SIZE || meta.total !== TASKS) throw new Error(`Page ${page} is not complete`);
  };
  return { firmId: firm.firmId, database, readPage };
};
