import { cn } from '@morvela/ui';
import { useRef, useState } from 'react';
import { useAppDispatch, useAppSelector } from '../../store/storeHooks.ts';
import { closeAssistant } from '../assistantSlice.ts';
import { KIRU_PANEL_ID } from '../launcher/kiruIds.ts';
import { ChatList } from '../savedChats/ChatList.tsx';
import { Composer } from './Composer.tsx';
import { PanelHeader } from './PanelHeader.tsx';
import { Transcript } from './Transcript.tsx';
import { useAnswerActions } from './useAnswerActions.ts';
import { useAssistantChats } from './useAssistantChats.ts';
import { usePanelView } from './usePanelView.ts';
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
  const view = usePanelView(open);
  const { isFullScreen, showConversation } = view;
  const chats = useAssistantChats(open, showConversation);
  const { chatId, messages, isLoading, hasSavedChats } = chats;
  const isHistoryShown = hasSavedChats && view.isListWanted;
  usePendingPrompt(chats, showConversation);

  const [text, setText] = useState('');
  const attachments = usePendingAttachments();
  const field = useRef<HTMLInputElement>(null);
  const { answerActions, usedReply } = useAnswerActions(chats, field);

  if (!open) return null;

  const hasContent = text.trim() !== '' || attachments.ready.length > 0;
  const send = () => {
    chats.sendMessage(text, attachments.ready);
    setText('');
    attachments.clear();
  };
  // Lines as long as a wide window are hard to read.
  const column = isFullScreen ? 'px-[max(16px,calc(50%-440px))]' : 'px-4';

  return (
    <section
      id={KIRU_PANEL_ID}
      ref={view.setPanel}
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
        hasSavedChats={hasSavedChats}
        isHistoryShown={isHistoryShown}
        isFullScreen={isFullScreen}
        onRename={title => void chats.renameCurrentChat(title)}
        onNewChat={chats.startNewChat}
        onToggleHistory={view.toggleList}
        onToggleFullScreen={view.toggleFullScreen}
        onClose={() => dispatch(closeAssistant())}
      />
      {chats.openError && (
        <p role="alert" className="shrink-0 border-b px-4 py-2 text-sm text-danger-500">
          {chats.openError}
        </p>
      )}
      <div className="flex min-h-0 flex-1">
        {isHistoryShown && (
          <div
            className={cn(
              'flex min-h-0 flex-col',
              isFullScreen ? 'w-72 max-w-2/5 shrink-0 border-r' : 'flex-1',
            )}
          >
            <ChatList
              variant={isFullScreen ? 'sidebar' : 'panel'}
              currentChatId={chatId}
              sessionChats={chats.sessionChats}
              onOpen={chats.openSavedChat}
              onNew={chats.startNewChat}
              onBack={isFullScreen ? undefined : showConversation}
              onRenamed={chats.noteRenamed}
              onDeleted={chats.noteDeleted}
            />
          </div>
        )}
        {(isFullScreen || !isHistoryShown) && (
          <div className="flex min-w-0 flex-1 flex-col">
            <Transcript
              {...answerActions}
              chatId={chatId}
              messages={messages}
              isLoading={isLoading}
              isBusy={isLoading || pendingPrompt !== null}
              usedReply={usedReply}
              followUps={followUps}
              contextTaskId={contextTaskId}
              contextTaskLabel={contextTaskLabel}
              className={column}
            />
            <Composer
              field={field}
              text={text}
              onChange={setText}
              attachments={attachments}
              maySend={hasContent && !isLoading && !attachments.isUploading}
              onSend={send}
              className={column}
            />
          </div>
        )}
      </div>
    </section>
  );
};
