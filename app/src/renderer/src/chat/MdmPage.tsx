import type { ChatRecipient } from '@morvela/contract/chat';
import { PERMISSIONS } from '@morvela/contract/permissions';
import { Empty } from '@morvela/ui';
import { MessagesSquare } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { lateDialog } from '../loading/lateDialog.tsx';
import type { AskAhead } from '../loading/screen.tsx';
import { inboxTexts } from '../locales/enInbox.ts';
import { mayAny, usePermissions } from '../permissions/usePermissions.ts';
import { usePaused } from '../widgets/usePaused.ts';
import { chatApi } from './chatApi.ts';
import { Conversation } from './conversation/Conversation.tsx';
import {
  filterThreads,
  resolveActiveThread,
  selectionForFilter,
  type ThreadFilter,
} from './threads/threadFilters.ts';
import { ThreadList } from './threads/ThreadList.tsx';
import { usePresence } from './threads/usePresence.ts';
import { useThreads } from './threads/useThreads.ts';

const NewMessageModal = lateDialog(() => import('./NewMessageModal.tsx').then(file => file.NewMessageModal));

type ClientTarget = Pick<ChatRecipient, 'id' | 'name'>;

/** Whom the person writes with, and one conversation. */
export const MdmPage = () => {
  const { t } = inboxTexts;
  const { key, state } = useLocation();
  const client = (state as { dmClient?: ClientTarget } | null)?.dmClient;
  if (!usePermissions().has(PERMISSIONS.INBOX_VIEW))
    return <Empty description={t('dm.circleNoAccess')} className="m-auto" />;
  // Whoever comes from a client begins anew; an address with a thread leaves all else as it is.
  return <DmChatPane key={client ? key : ''} client={client} />;
};

const DmChatPane = ({ client }: { client?: ClientTarget }) => {
  const { t } = inboxTexts;
  const maySend = usePermissions().has(PERMISSIONS.INBOX_CLIENT_SEND);
  const [filter, setFilter] = useState<ThreadFilter>('all');
  const [typed, setTyped] = useState('');
  const search = usePaused(typed);
  const [selectedId, setSelectedId] = useState('');
  const { threads, isLoaded, refetch, ...listed } = useThreads(search, selectedId);
  const people = usePresence(threads);

  const [isWriting, setIsWriting] = useState(false);
  /** Whatever the list was narrowed to, the thread is in it. */
  const openThread = useCallback((threadId: string) => {
    setSelectedId(threadId);
    setFilter('all');
    setTyped('');
  }, []);
  useThreadOfAddress(openThread);
  const [target, setTarget] = useState(client);
  if (target && isLoaded) {
    // Only once: later the person may want to be elsewhere.
    setTarget(undefined);
    const known = threads.find(({ otherParticipant: { id, type } }) => type === 'client' && id === target.id);
    if (known) setSelectedId(known.id);
    else setIsWriting(true);
  }

  const active = resolveActiveThread(threads, selectedId, filter, people);
  const activeId = active?.id;
  // Whoever else writes meanwhile takes the first place in the list, but not that of the conversation on screen.
  if (activeId && !selectedId && !search) setSelectedId(activeId);
  return (
    <div className="flex h-[calc(100vh-var(--titlebar-height,48px)-48px)] min-h-80 overflow-hidden rounded-lg border bg-surface-card">
      <ThreadList
        threads={filterThreads(threads, filter, people, activeId)}
        people={people}
        activeId={activeId}
        onSelect={setSelectedId}
        filter={filter}
        onFilter={next => {
          setFilter(next);
          setSelectedId(selectionForFilter(threads, selectedId, next, people));
        }}
        search={typed}
        onSearch={setTyped}
        {...listed}
        onRetry={refetch}
        maySend={maySend}
        onNewMessage={() => setIsWriting(true)}
      />
      {active ? (
        <Conversation
          key={active.id}
          thread={active}
          presence={
            active.otherParticipant.isActive === false ? undefined : people.get(active.otherParticipant.id)
          }
          maySend={maySend}
          onWrite={() => setSelectedId(active.id)}
        />
      ) : (
        <Empty
          image={<MessagesSquare size={32} className="text-neutral-400" aria-hidden />}
          description={t('dm.selectPrompt')}
          className="m-auto"
        />
      )}
      <NewMessageModal
        open={isWriting}
        onClose={() => setIsWriting(false)}
        client={client}
        onSent={({ threadId }) => openThread(threadId)}
      />
    </div>
  );
};

/** Notifications and call notices name the thread in the address, which is used once. */
const useThreadOfAddress = (open: (threadId: string) => void) => {
  const [parameters, setParameters] = useSearchParams();
  const threadId = parameters.get('thread');
  useEffect(() => {
    if (!threadId) return;
    open(threadId);
    setParameters({}, { replace: true });
  }, [threadId, open, setParameters]);
};

const askForThreads: AskAhead = user => async dispatch => {
  if (!mayAny(user, [PERMISSIONS.INBOX_VIEW])) return;
  await dispatch(chatApi.endpoints.getChatThreads.initiate(undefined, { subscribe: false }));
};
MdmPage.askAhead = askForThreads;
