/*
 * Runs `composeTaskBrief` against the real store and a fake backend, then looks at the finished
 * prompt and at the requests that were sent. The cases cover a task with everything around it,
 * failing lookups, things that must not be asked for, and a file over the size limit. The store is
 * shared by the tests, so its request cache is emptied before each one.
 */
import { aTask } from '../../testing/task.ts';
import { fakeBackend, refuse, type SentRequest } from '../../testing/fakeBackend.ts';
import type { TaskDto } from '@morvela/contract/tasks';
import { beforeEach, expect, test } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { mapToTaskDetail } from '../taskMappers.ts';
import { composeTaskBrief } from './composeTaskBrief.ts';

// The lookups accept cached answers, and several tests use client "c1". Without the reset, one
// test's answers could show up in the next.
beforeEach(() => {
  store.dispatch(baseApi.util.resetApiState());
});

/**
 * Composes a brief for task "t1", with `task` overriding its fields. The last argument is fixed,
 * so the person may view clients in all of these tests.
 */
const compose = (task: Partial<TaskDto>, credentialsVisible = true) =>
  composeTaskBrief(
    {
      detail: mapToTaskDetail(aTask({ id: 't1', title: 'GSTR-3B March', category: 'GST', ...task })),
      assigneeName: 'Asha',
      timeline: [],
      comments: [],
    },
    credentialsVisible,
    true,
  );

/**
 * Id and name are the same here, which makes requests and excerpts easy to trace to their file.
 */
const fileNamed = (name: string) => ({ id: name, fileName: name, fileUrl: `https://files.example/${name}` });
const nameOf = ({ body }: SentRequest) => (body as { fileName: string }).fileName;
/**
 * Answers the three steps of an upload: presign, PUT and confirm. The file name doubles as the
 * upload id, so each confirm route can return the text of its own file although the files share
 * one storage address.
 */
const uploadAnswers = (textOf: (fileName: string) => string) => ({
  'POST /chat/attachments/uploads/presign': (request: SentRequest) => ({
    uploadId: nameOf(request),
    uploadUrl: 'https://storage.example/1',
  }),
  'PUT https://storage.example/1': null,
  ...Object.fromEntries(
    ['a.pdf', 'b.pdf', 'c.pdf'].map(name => [
      `POST /chat/attachments/uploads/${name}/confirm`,
      { text: textOf(name) },
    ]),
  ),
});

test('the brief gathers what the firm knows around the task', async () => {
  // The task list holds the task itself, a completed one, one with an unknown status and one
  // without a number. The texts probe the cut at 1200 characters: "a.pdf" is one over, "b.pdf"
  // fits exactly and "c.pdf" is blank.
  const sent = fakeBackend({
    'GET /clients/c1': { client: { id: 'c1', name: 'Rao Mills', pan: 'AAACR1234C' } },
    'GET /clients/c1/credentials': [{ portalType: 'GST', username: 'raomills', isActive: true }],
    'GET /tasks': [
      { id: 't1', taskNumber: 'T-1', title: 'The task itself' },
      { id: 't2', taskNumber: 'T-2', title: 'Filed long ago', status: 'COMPLETED' },
      { id: 't3', taskNumber: 'T-3', title: 'Call from the bank', status: 'NOT_A_TASK' },
      { id: 't4', title: 'GSTR-1 March', status: 'PENDING' },
    ],
    'GET /clients/c1/notices': [{ portalType: 'GST', noticeRef: 'ZD27', noticeType: 'ASMT-10' }],
    'GET /tasks/t1/source': { kind: 'CALENDAR', fields: [{ label: 'Period', value: 'March' }] },
    ...Object.fromEntries(
      ['a.pdf', 'b.pdf', 'c.pdf'].map(name => [`GET https://files.example/${name}`, 'bytes']),
    ),
    ...uploadAnswers(name => ({ 'a.pdf': 'x'.repeat(1201), 'b.pdf': 'y'.repeat(1200) })[name] ?? ' '),
  });
  // Four files, one more than are read.
  const { prompt, followUps } = await compose({
    taskNumber: 'T-1',
    clientId: 'c1',
    sourceRef: { kind: 'CALENDAR' },
    attachments: ['a.pdf', 'b.pdf', 'c.pdf', 'd.pdf'].map(fileNamed),
  });

  expect(prompt).toContain('- Name: Rao Mills\n- PAN: AAACR1234C');
  expect(prompt).toContain('- GST — username raomills');
  // The match runs up to the blank line after the list, which proves that "t1" and "t2" are
  // absent. "t4" has no number and goes by its id.
  expect(prompt).toContain(
    'before this one):\n- T-3 — Call from the bank · Not a Task · No deadline\n- t4 — GSTR-1 March · Not Started · No deadline\n\n',
  );
  expect(prompt).toContain('- [GST] ASMT-10 · ref ZD27');
  expect(prompt).toContain('(CALENDAR):\n- Period: March');
  expect(prompt).toContain('FIRM SOP — GSTR-3B');
  const noText = '(no text extracted — it may be an image or a scan)';
  expect(prompt).toContain(
    [
      `- a.pdf\n    excerpt: ${'x'.repeat(1200)}… (truncated)`,
      `- b.pdf\n    excerpt: ${'y'.repeat(1200)}`,
      `- c.pdf\n    ${noText}`,
      `- d.pdf\n    ${noText}`,
    ].join('\n'),
  );
  // The three standing questions and the one on attachments.
  expect(followUps).toHaveLength(4);

  const asked = sent.map(({ name, params }) => `${name} ${params}`.trim());
  expect(asked).toContain('GET /tasks limit=50&clientId=c1');
  expect(asked).toContain('GET /clients/c1/notices grouped=true&limit=12');
  // The fourth file is listed in the prompt but never requested.
  expect(asked.filter(name => name.includes('d.pdf'))).toEqual([]);
});

test('what could not be looked up is named, and the brief is written all the same', async () => {
  // The notices are refused outright, and no other route is given an answer.
  fakeBackend({ 'GET /clients/c1/notices': refuse(500) });
  const { prompt } = await compose({
    clientId: 'c1',
    clientName: 'Rao Mills',
    sourceRef: { kind: 'EMAIL' },
    attachments: [fileNamed('a.pdf')],
  });
  // No client record arrived, so the name comes from the task.
  expect(prompt).toContain('- Name: Rao Mills\n- No client record is linked');
  expect(prompt).toContain('passwords):\n- Not checked.');
  expect(prompt).toContain('before this one):\n- None found.');
  expect(prompt).toContain('- Could not be checked.');
  // A source that could not be fetched drops its block altogether, unlike the lists above, which
  // keep their heading.
  expect(prompt).not.toContain('Originating source record');
  // The one file that was tried gave no text, so the prompt says "could not be read" rather than
  // "no text extracted".
  expect(prompt).toContain('- a.pdf\n    (text could not be read');
});

test('nobody is asked for what the task does not have or the person may not see', async () => {
  const sent = fakeBackend({});
  // Has neither client nor source, and the attachment has no address, so there is nothing to
  // request.
  await compose({ attachments: [{ id: 'a', fileName: 'a.pdf' }] });
  expect(sent).toEqual([]);
  // The same client, but without the right to see logins.
  const { prompt } = await compose({ clientId: 'c1' }, false);
  expect(prompt).toContain('- Not visible to your role.');
  expect(sent.map(({ name }) => name)).not.toContain('GET /clients/c1/credentials');
});

test('a file that is too large to be read is not fetched to its end', async () => {
  // One byte over 5 MiB by its header. The body is tiny, so it is the declared length that counts.
  const headers = { 'content-length': String(5 * 1024 * 1024 + 1) };
  const sent = fakeBackend({ 'GET https://files.example/a.pdf': new Response('bytes', { headers }) });
  await compose({ attachments: [fileNamed('a.pdf')] });
  // Neither an upload nor a confirm follows the first request.
  expect(sent.map(({ name }) => name)).toEqual(['GET https://files.example/a.pdf']);
});
