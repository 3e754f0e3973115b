import type { TaskCommentRow } from '@morvela/contract/tasks';
import { afterEach, expect, test, vi } from 'vitest';
import { firmAtWork } from '../testing/aTask.ts';
import { testBackend } from '../testing/testBackend.ts';

afterEach(() => void vi.useRealTimers());

test('another try makes nothing new, however long its window waited for the answer; whoever means it gets another', async () => {
  const { author, aTask } = await firmAtWork();
  const { id } = await aTask();
  const { address } = await testBackend();
  const comment = async (tryId: string) => {
    const answer = await fetch(`${address}/api/tasks/${id}/comments`, {
      method: 'POST',
      headers: {
        authorization: `Bearer ${author.token}`,
        'x-firm-id': author.firmId,
        'x-try-id': tryId,
        'content-type': 'application/json',
      },
      body: JSON.stringify({ content: 'Reminded them' }),
    });
    return ((await answer.json()) as { data: TaskCommentRow }).data.id;
  };

  const [first, clickedTwice] = await Promise.all([comment('a'), comment('a')]);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  const [again, clickedAgain] = await Promise.all([comment('a'), comment('a')]);
  expect([clickedTwice, again, clickedAgain]).toEqual([first, first, first]);
  expect(await comment('b')).not.toBe(first);
});
