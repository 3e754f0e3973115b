import { aTask } from '../testing/task.ts';
import { envelope, fakeBackend, refuse } from '../testing/fakeBackend.ts';
import type { TaskDto } from '@morvela/contract/tasks';
import { afterEach, expect, test } from 'vitest';
import { baseApi } from '../requests/baseApi.ts';
import { store } from '../store/store.ts';
import { tasksApi } from './tasksApi.ts';

afterEach(() => void store.dispatch(baseApi.util.resetApiState()));

const { endpoints } = tasksApi;
const query = { page: 1, limit: 2 };
const tasks = (...ids: string[]): TaskDto[] => ids.map(id => aTask({ id }));
const column = (page: number, hasMore: boolean, ...ids: string[]) => ({
  data: { columns: { PENDING: { title: 'Not Started', total: 5, page, hasMore, items: tasks(...ids) } } },
  meta: { total: 5, perColumnLimit: 2 },
});

const openBoard = async () => store.dispatch(endpoints.getKanbanTasks.initiate(query));
const loadMore = async (status: string, page: number) =>
  store.dispatch(endpoints.loadMoreKanbanColumn.initiate({ query, status, page, limit: 2 }));
const shown = () => {
  const { data } = endpoints.getKanbanTasks.select(query)(store.getState());
  const columns = Object.entries(data?.columns ?? {}).map(([status, { page, hasMore, items }]) =>
    [status, page, hasMore, items.map(({ id }) => id)].flat(),
  );
  return { columns, tasks: data?.tasks.map(({ id }) => id) };
};

test('a column grows page by page, each task once', async () => {
  const pages = [column(1, true, 'a', 'b'), column(2, true, 'b', 'c'), column(3, false, 'd')];
  const sent = fakeBackend({ 'GET /tasks/kanban': () => envelope(pages.shift()!) });
  await openBoard();
  await loadMore('PENDING', 2);
  await loadMore('PENDING', 3);
  expect(sent[1]?.params.toString()).toBe('page=2&limit=2&status=PENDING');
  expect(shown()).toEqual({
    columns: [['PENDING', 3, false, 'a', 'b', 'c', 'd']],
    tasks: ['a', 'b', 'c', 'd'],
  });
});

test('a page that no longer follows the ones that show leaves no gap behind', async () => {
  fakeBackend({
    'GET /tasks/kanban': ({ params }: { params: URLSearchParams }) =>
      envelope(params.get('page') === '3' ? column(3, false, 'e') : column(1, true, 'a', 'b')),
  });
  await openBoard();
  await loadMore('PENDING', 3);
  expect(shown().columns).toEqual([['PENDING', 1, true, 'a', 'b']]);
});

test('a board without columns of pages is read as it comes, and a missing column is added', async () => {
  fakeBackend({ 'GET /tasks/kanban': () => envelope({ data: { PENDING: tasks('a'), note: 'none' } }) });
  await openBoard();
  expect(shown().columns).toEqual([['PENDING', 1, false, 'a']]);
  fakeBackend({ 'GET /tasks/kanban': () => envelope({ data: { REVIEW: tasks('b') } }) });
  await loadMore('REVIEW', 1);
  expect(shown()).toEqual({
    columns: [
      ['PENDING', 1, false, 'a'],
      ['REVIEW', 1, false, 'b'],
    ],
    tasks: ['a', 'b'],
  });
});

test('a list that says nothing of pages is all there is', async () => {
  fakeBackend({ 'GET /tasks': tasks('a', 'b') });
  const { data } = await store.dispatch(endpoints.getTasks.initiate());
  expect(data?.meta).toEqual({ total: 2, page: 1, limit: 20, lastPage: 1 });
});

const firstLinked = ({ body }: { body: unknown }) => {
  const [first] = (body as { messageIds: string[] }).messageIds;
  return { [first!]: { taskId: 't1', taskNumber: 'T-1' } };
};
const lookUp = async (messageIds: string[]) =>
  store.dispatch(endpoints.getTaskSourceLinks.initiate(messageIds, { forceRefetch: true }));

test('messages are looked up in batches, and all of them or none', async () => {
  const ids = Array.from({ length: 801 }, (_, index) => `m${index}`);
  const sent = fakeBackend({ 'POST /tasks/source-links': firstLinked });
  expect((await lookUp([])).data).toEqual({});
  expect(Object.keys((await lookUp([...ids, 'm0'])).data!)).toEqual(['m0', 'm400', 'm800']);
  expect(sent.map(({ body }) => (body as { messageIds: string[] }).messageIds.length)).toEqual([400, 400, 1]);

  let calls = 0;
  const failing = fakeBackend({
    'POST /tasks/source-links': (one: { body: unknown }) => {
      calls += 1;
      return calls === 2 ? refuse(500) : firstLinked(one);
    },
  });
  expect(await lookUp(ids)).toMatchObject({ isError: true });
  expect(failing).toHaveLength(2);
});

test('an id from an address stays one part of the path, and an absent UDIN is not sent', async () => {
  const sent = fakeBackend({ 'POST /tasks/1/approve-review': {} });
  await store.dispatch(endpoints.getTask.initiate('../users?x'));
  await store.dispatch(endpoints.approveTaskReview.initiate({ id: '1', udinNumber: '' }));
  expect(sent.map(({ name, body }) => [name, body])).toEqual([
    ['GET /tasks/..%2Fusers%3Fx', undefined],
    ['POST /tasks/1/approve-review', {}],
  ]);
});

test('a file is sent under a name that every storage can keep', async () => {
  const sent: string[] = [];
  fakeBackend({
    'POST /tasks/1/attachments': ({ body }: { body: unknown }) => {
      sent.push(/filename="([^"]*)"/.exec(String(body))?.[1] ?? '');
    },
  });
  for (const name of ['Résumé\u202F1\u200B.pdf', 'चालान.pdf']) {
    const file = new File(['x'], name);
    await store.dispatch(endpoints.uploadTaskAttachment.initiate({ taskId: '1', file }));
  }
  expect(sent).toEqual(['Resume 1.pdf', '.pdf']);
});
