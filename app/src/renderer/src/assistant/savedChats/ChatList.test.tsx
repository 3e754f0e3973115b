import { fakeBackend, refuse, type SentRequest } from '../../testing/fakeBackend.ts';
import type { AssistantMemory, SavedChatList } from '@morvela/contract/assistant';
import { cleanup, fireEvent, render, screen, waitFor, within } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { Provider } from 'react-redux';
import { afterEach, expect, test, vi } from 'vitest';
import { baseApi } from '../../requests/baseApi.ts';
import { store } from '../../store/store.ts';
import { ChatList } from './ChatList.tsx';

type Props = ComponentProps<typeof ChatList>;

const NOW = new Date().toISOString();
const plain = (body: unknown) => new Response(JSON.stringify(body));
const chats = Array.from({ length: 120 }, (_, i) => ({
  chat_id: `c${i}`,
  title: i === 1 ? null : `Chat ${i}`,
  created_at: NOW,
  updated_at: NOW,
}));
const listAnswer = ({ params }: SentRequest) => {
  const limit = Number(params.get('limit'));
  return plain({ chats: chats.slice(0, limit), next_before: 'more' } satisfies SavedChatList);
};

const open = (answers: Record<string, unknown>, props: Partial<Props> = {}) => {
  const sent = fakeBackend({ 'GET /agentic/chat/list': listAnswer, ...answers });
  const calls = {
    onOpen: vi.fn<Props['onOpen']>().mockResolvedValue(undefined),
    onNew: vi.fn<Props['onNew']>(),
    onBack: vi.fn<NonNullable<Props['onBack']>>(),
    onRenamed: vi.fn<Props['onRenamed']>(),
    onDeleted: vi.fn<Props['onDeleted']>(),
  };
  render(
    <Provider store={store}>
      <ChatList variant="panel" currentChatId="c0" sessionChats={[]} {...calls} {...props} />
    </Provider>,
  );
  const changes = () =>
    sent.filter(({ name }) => !name.startsWith('GET')).map(({ name, body }) => [name, body]);
  return { ...calls, sent, changes };
};

const row = async (title: string) => (await screen.findByTitle(title)).closest('li')!;
const choose = async (title: string, option: string) => {
  await userEvent.click(within(await row(title)).getByRole('button', { name: 'Chat options' }));
  await userEvent.click(await screen.findByRole('menuitem', { name: option }));
};

afterEach(() => {
  cleanup();
  store.dispatch(baseApi.util.resetApiState());
});

test('the list grows to a hundred chats, and one is opened by a click', async () => {
  const opened = Promise.withResolvers<void>();
  const { onOpen, onBack } = open({});
  onOpen.mockReturnValue(opened.promise);
  for (const count of [30, 60, 90, 100]) {
    await waitFor(() => expect(screen.getAllByTitle(/^Chat \d|^New chat/)).toHaveLength(count));
    if (count < 100) await userEvent.click(screen.getByText('Load more'));
  }
  expect(screen.queryByText('Load more')).toBeNull();

  await userEvent.click(screen.getByTitle('Chat 7'));
  expect(onOpen).toHaveBeenCalledExactlyOnceWith('c7');
  expect((await row('Chat 7')).textContent).toContain('Opening');
  opened.resolve();
  await waitFor(async () => expect((await row('Chat 7')).textContent).not.toContain('Opening'));

  await userEvent.click(screen.getByTitle('Chat 0'));
  expect(onBack).toHaveBeenCalledOnce();
  expect(onOpen).toHaveBeenCalledOnce();
});

test('a chat that the backend does not list yet shows that it is being answered', async () => {
  open({}, { sessionChats: [{ chat_id: 'x', title: 'Fresh', updated_at: '2999-01-01', answering: true }] });
  await row('Chat 0');
  const first = screen.getAllByRole('listitem')[0]!;
  expect(first.textContent).toBe('FreshAnswering');
  expect(within(first).queryByRole('button', { name: 'Chat options' })).toBeNull();
});

test('a title is changed by Enter, and left alone by Escape or when it is blank', async () => {
  const { changes, onRenamed } = open({ 'PATCH /agentic/chat/c2': null });
  for (const typed of ['Other{Escape}', ' {Enter}', ' GST {Enter}']) {
    await choose('Chat 2', 'Rename');
    const field = screen.getByRole('textbox', { name: 'Chat title' });
    await userEvent.clear(field);
    await userEvent.type(field, typed);
  }
  await waitFor(() => expect(onRenamed).toHaveBeenCalledExactlyOnceWith('c2', 'GST'));
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Chat options');
  expect(changes()).toEqual([['PATCH /agentic/chat/c2', { title: 'GST' }]]);
});

test('a chat goes only after a question, and out of the panel even if the backend fails', async () => {
  const { changes, onDeleted } = open({ 'DELETE /agentic/chat/c1': refuse(500, 'No') });
  await userEvent.click(within(await row('New chat')).getByRole('button', { name: 'Chat options' }));
  const item = await screen.findByRole('menuitem', { name: 'Delete' });
  // Left to itself, the key would also press the dialog's first button.
  expect(fireEvent.keyDown(item, { key: 'Enter', which: 13, keyCode: 13 })).toBe(false);
  const dialog = await screen.findByRole('dialog', { name: 'Delete this chat?' });
  expect(dialog.textContent).toContain('“New chat” and its messages will be deleted.');
  expect(changes()).toEqual([]);
  await userEvent.click(within(dialog).getByRole('button', { name: 'Delete' }));
  await waitFor(() => expect(onDeleted).toHaveBeenCalledExactlyOnceWith('c1'));
});

test('a list that fails can be asked for again', async () => {
  open({ 'GET /agentic/chat/list': refuse(500) });
  await screen.findByText('Chats could not be loaded.');
  fakeBackend({ 'GET /agentic/chat/list': plain({ chats: [] } satisfies SavedChatList) });
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  expect(await screen.findByText(/^No saved chats yet/)).toBeTruthy();
});

test('the memory is shown, and cleared after a second thought', async () => {
  let memory: AssistantMemory = {
    profile: ['Files GST'],
    clients: [{ name: 'Rao' }, { name: 'Asha', summary: 'Pays late' }],
  };
  open({
    'GET /agentic/chat/memory': () => plain(memory),
    'DELETE /agentic/chat/memory': () => {
      memory = { profile: [], clients: [] };
      return plain({});
    },
  });
  await userEvent.click(screen.getByRole('button', { name: 'What KIRU remembers' }));
  const dialog = within(await screen.findByRole('dialog', { name: 'What KIRU remembers' }));
  await dialog.findByText('Files GST');
  expect(dialog.getAllByRole('listitem').map(item => item.textContent)).toEqual([
    'Files GST',
    'Rao',
    'Pays late',
  ]);
  await userEvent.click(dialog.getByRole('button', { name: 'Clear memory' }));
  expect(memory.profile).toHaveLength(1);
  await userEvent.click(dialog.getByRole('button', { name: 'Yes, clear everything' }));
  await dialog.findByText(/^Nothing yet/);
  expect(dialog.queryByRole('button', { name: /clear/i })).toBeNull();
});
