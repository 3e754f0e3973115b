import { expect, test } from 'vitest';
import { newTurn } from './assistantTurn.ts';
import { endTurn, messagesOf, openedChat, startTurn, writeAnswer } from './chatStates.ts';

test('of a growing answer only its own message is new, and other chats stay what they are', () => {
  const turn = newTurn('Reading');
  const other = openedChat(new Map(), 'other', [{ role: 'user', content: 'Hello' }]);
  const asked = startTurn(
    other,
    'one',
    [...messagesOf(other, 'one'), { role: 'user', content: 'Who?' }],
    turn,
  );
  const written = writeAnswer(asked, 'one', { ...turn, answer: 'Asha' });

  expect(messagesOf(written, 'one').slice(0, -1)).toEqual(messagesOf(asked, 'one').slice(0, -1));
  expect(messagesOf(written, 'one')[1]).toBe(messagesOf(asked, 'one')[1]);
  expect(messagesOf(written, 'one').map(({ content }) => content)).toEqual([
    expect.any(String),
    'Who?',
    'Asha',
  ]);
  expect(written.get('other')).toBe(other.get('other'));

  // Nothing to draw anew: the chat is not there, or was not waiting.
  expect(writeAnswer(written, 'gone', turn)).toBe(written);
  expect(endTurn(written, 'other')).toBe(written);
});
