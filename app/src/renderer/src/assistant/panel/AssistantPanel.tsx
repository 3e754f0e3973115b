import { cn } from '@morvela/ui';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useAppDispatch, useAppSelector } from '../../app/storeHooks.ts';
import { type AnswerActions, ReplyMarkdown } from '../answers/ChatMessage.tsx';
import { clearFollowUps, closeAssistant } from '../assistantSlice.ts';
import { KIRU_PANEL_ID, KIRU_TRIGGER_ID } from '../launcher/kiruIds.ts';
import { useKiruFootprint } from '../launcher/useKiruFootprint.ts';
import { ChatList } from '../savedChats/ChatList.tsx';
import { Composer } from './Composer.tsx';
import { PanelHeader } from './PanelHeader.tsx';
import { Transcript, type UsedReply } from './Transcript.tsx';
import { useAssistantChats } from './useAssistantChats.ts';
import { usePendingAttachments } from './usePendingAttachments.ts';
import { usePendingPrompt } from './usePendingPrompt.ts';

const IN_CORNER =
  'right-6 bottom-6 h-[540px] max-h-[calc(100vh-var(--titlebar-height,48px)-48px)] w-[464px] max-w-[calc(100vw-48px)]';
const FULL_SCREEN = 'top-[calc(var(--titlebar-height,48px)+20px)] right-5 bottom-5 w-[calc(100vw-40px)]';

/** Everything that it holds outlives its closing; while it is closed it draws nothing. */
export const AssistantPanel = () => {
  const dispatch = useAppDispatch();
  const { open, pendingPrompt, followUps, contextTaskId, contextTaskLabel } = useAppSelector(
    state => state.assistant,
  );
  const chats = useAssistantChats(open);
  const { chatId, messages, isLoading, sendMessage, canAcceptMessageInChat } = chats;
  const { startNewChat, openSavedChat } = chats;
  usePendingPrompt(chats);

  const [text, setText] = useState('');
  const attachments = usePendingAttachments();
  const field = useRef<HTMLInputElement>(null);
  const [usedReply, setUsedReply] = useState<UsedReply | null>(null);

  const [panel, setPanel] = useState<HTMLElement | null>(null);
  const [isFullScreen, setIsFullScreen] = useState(false);
  if (!open && isFullScreen) setIsFullScreen(false);
  // In the small panel the list of chats takes the conversation's place, in the large one it stands beside it.
  const [isListInPlace, setIsListInPlace] = useState(false);
  const [isListBeside, setIsListBeside] = useState(true);
  const isHistoryShown = chats.hasSavedChats && (isFullScreen ? isListBeside : isListInPlace);
  const isConversationShown = isFullScreen || !isHistoryShown;

  useKiruFootprint(panel, isFullScreen);
  useEffect(() => {
    if (!panel) return undefined;
    panel.focus({ preventScroll: true });
    return () => {
      if (document.activeElement === document.body) document.getElementById(KIRU_TRIGGER_ID)?.focus();
    };
  }, [panel]);

  const hasQuestions = messages.length > 1;
  useEffect(() => {
    if (hasQuestions) void ReplyMarkdown.preload().catch(() => {});
  }, [hasQuestions]);

  const answerActions = useMemo((): AnswerActions => {
    const ask = (question: string) => {
      if (!canAcceptMessageInChat(chatId)) return;
      dispatch(clearFollowUps());
      sendMessage(question);
    };
    return {
      onAsk: ask,
      onRetry: question => canAcceptMessageInChat(chatId) && sendMessage(question),
      onQuickReply: (messageKey, { id, text: reply, focus }) => {
        field.current?.focus();
        if (focus || !reply || !canAcceptMessageInChat(chatId)) return;
        setUsedReply({ messageKey, actionId: id });
        ask(reply);
      },
    };
  }, [chatId, canAcceptMessageInChat, sendMessage, dispatch]);

  const showConversation = useCallback(() => setIsListInPlace(false), []);
  const startChat = useCallback(() => {
    startNewChat();
    showConversation();
  }, [startNewChat, showConversation]);
  const openChat = useCallback(
    async (id: string) => {
      if (await openSavedChat(id)) showConversation();
    },
    [openSavedChat, showConversation],
  );

  if (!open) return null;

  const send = () => {
    sendMessage(text, attachments.ready);
    setText('');
    attachments.clear();
  };
  const hasContent = text.trim() !== '' || attachments.ready.length > 0;

  return (
    <section
      id={KIRU_PANEL_ID}
      ref={setPanel}
      tabIndex={-1}
      aria-label="KIRU"
      className={cn(
        // Above the page, and below what opens over it: menus, dialogs and toasts.
        'fixed z-[900] flex flex-col overflow-hidden rounded-2xl border bg-surface-card shadow-lg outline-none',
        isFullScreen ? FULL_SCREEN : IN_CORNER,
      )}
    >
      <PanelHeader
        chatId={chatId}
        title={chats.chatTitle}
        hasSavedChats={chats.hasSavedChats}
        isHistoryShown={isHistoryShown}
        isFullScreen={isFullScreen}
        onRename={title => void chats.renameCurrentChat(title)}
        onNewChat={startChat}
        onToggleHistory={() =>
          isFullScreen ? setIsListBeside(!isListBeside) : setIsListInPlace(!isListInPlace)
        }
        onToggleFullScreen={() => setIsFullScreen(!isFullScreen)}
        onClose={() => dispatch(closeAssistant())}
      />
      {chats.openError && (
        <p role="alert" className="shrink-0 border-b px-4 py-2 text-xs text-danger-500">
          {chats.openError}
        </p>
      )}
      <div className="flex min-h-0 flex-1">
        {isHistoryShown && (
          <div className={cn('flex min-h-0 flex-col', isFullScreen ? 'w-72 shrink-0 border-r' : 'flex-1')}>
            <ChatList
              variant={isFullScreen ? 'sidebar' : 'panel'}
              currentChatId={chatId}
              sessionChats={chats.sessionChats}
              onOpen={openChat}
              onNew={startChat}
              onBack={isFullScreen ? undefined : showConversation}
              onRenamed={chats.noteRenamed}
              onDeleted={chats.noteDeleted}
            />
          </div>
        )}
        {isConversationShown && (
          <div className="flex min-w-0 flex-1 flex-col">
            <Transcript
              {...answerActions}
              chatId={chatId}
              messages={messages}
              isLoading={isLoading}
              isBusy={isLoading || pendingPrompt !== null}
              isFullScreen={isFullScreen}
              usedReply={usedReply}
              followUps={followUps}
              contextTaskId={contextTaskId}
              contextTaskLabel={contextTaskLabel}
            />
            <Composer
              field={field}
              text={text}
              onChange={setText}
              attachments={attachments}
              maySend={!isLoading && !attachments.isUploading && hasContent}
              onSend={send}
            />
          </div>
        )}
      </div>
    </section>
  );
};
