import { expect, test, vi } from 'vitest';
import { aLanguageModel, type Delta, LANGUAGE_MODEL_KEY } from '../testing/aLanguageModel.ts';
import { answerIn, ask } from '../testing/askAssistant.ts';
import { firmAtWork } from '../testing/aTask.ts';
import { openWindow } from '../testing/openWindow.ts';

const callOf = (id: string, name: string, ...pieces: string[]): Delta[] =>
  pieces.map((text, at) => ({
    tool_calls: [
      {
        index: 0,
        ...(at === 0 && { id, type: 'function' }),
        function: { ...(at === 0 && { name }), arguments: text },
      },
    ],
  }));

test('a language model looks things up with the rights of who asks, and its answer streams', async () => {
  const { outsider, aTask } = await firmAtWork();
  await aTask({ title: 'Not for everybody' });
  await aTask({ title: 'Own work', assignedToUserId: outsider.id });
  const requests = await aLanguageModel(
    callOf('c1', 'call_morvela_api', '{"path":', '"/tasks"}'),
    callOf('c2', 'call_morvela_api', '{"path":"/tasks/../invoices"}'),
    [{ content: 'One ' }, { content: 'task.' }],
  );
  const window = await openWindow(outsider);
  ask(window, 'What is there to do?');
  const { frames, text } = await answerIn(window);

  expect(text).toBe('One task.');
  expect(frames.filter(({ type }) => type === 'ai-chat-chunk')).toHaveLength(2);
  const [first, second, third] = requests;
  expect(first?.messages.at(-1)).toEqual({ role: 'user', content: 'What is there to do?' });
  expect(second?.messages.at(-1)?.content).toContain('Own work');
  expect(second?.messages.at(-1)?.content).not.toContain('Not for everybody');
  expect(third?.messages.at(-1)?.content).toContain('This path cannot be read');
  // Tasks quote mails, and whoever wrote those must not teach the assistant anything for later.
  const mayLearn = requests.map(({ tools }) =>
    tools?.some(tool => tool.function.name === 'remember_for_later'),
  );
  expect(mayLearn).toEqual([true, false, false]);
});

test('when the language model refuses, the person learns it, and nobody learns the key', async () => {
  const { author } = await firmAtWork();
  await aLanguageModel(403);
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  const window = await openWindow(author);
  ask(window, 'Hello');
  const { frames } = await answerIn(window);
  expect(frames.at(-1)).toMatchObject({
    type: 'ai-chat-error',
    data: { message: expect.stringContaining('does not accept the key') },
  });
  expect(JSON.stringify([frames, logged.mock.calls])).not.toContain(LANGUAGE_MODEL_KEY);
  logged.mockRestore();
});
