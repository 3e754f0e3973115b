import type { ChatThread } from '@morvela/contract/chat';
import { Alert } from '@morvela/ui';
import { Paperclip, X } from 'lucide-react';
import { type ChangeEvent, useRef } from 'react';
import { useUploadAssetMutation } from '../../assets/assetsApi.ts';
import { ASSET_UPLOAD_ACCEPT } from '../../assets/uploadAccept.ts';
import { inboxTexts } from '../../locales/enInbox.ts';
import { toasts } from '../../notices/toasts.ts';
import type { ApiError } from '../../requests/apiErrors.ts';
import { store } from '../../store/store.ts';
import { useAppDispatch, useAppSelector } from '../../store/storeHooks.ts';
import { MessageComposer } from '../../widgets/MessageComposer.tsx';
import { useSendChatMessageMutation } from '../chatApi.ts';
import { type ChatDraft, draftChanged, draftSent } from '../draftsSlice.ts';
import { refreshThreadList } from '../threadList.ts';

const EMPTY: ChatDraft = { text: '', files: [], requestId: '' };

type Props = { thread: ChatThread; maySend: boolean; onWrite: () => void };

/** Where the next message to this person is written. */
export const ConversationComposer = ({ thread, maySend, onWrite }: Props) => {
  const { t } = inboxTexts;
  const dispatch = useAppDispatch();
  const { id: threadId, otherParticipant: other } = thread;
  const draft = useAppSelector(state => state.chatDrafts[threadId]) ?? EMPTY;
  const [sendMessage, { isLoading: isSending }] = useSendChatMessageMutation({ fixedCacheKey: threadId });
  const [uploadAsset, { isLoading: isUploading }] = useUploadAssetMutation();
  const picker = useRef<HTMLInputElement>(null);
  const isGone = other.isActive === false;
  const name = other.name || t('dm.unknownUser');

  const change = (changes: Partial<Pick<ChatDraft, 'text' | 'files'>>) => {
    onWrite();
    dispatch(draftChanged({ threadId, change: changes }));
  };

  const send = async () => {
    const { text: body, files, requestId } = draft;
    const { error } = await sendMessage({
      recipientId: other.id,
      recipientType: other.type,
      body: body.trim(),
      attachmentIds: files.map(({ id }) => id),
      requestId,
    });
    if (!error) dispatch(draftSent({ threadId, sent: draft }));
    else if ((error as ApiError).data?.code === 'USER_INACTIVE') {
      toasts.warning(t('dm.deactivatedPlaceholder'));
      void refreshThreadList();
    }
  };

  const attach = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    const [file] = target.files ?? [];
    // The same file can then be chosen again.
    target.value = '';
    if (!file) return;
    onWrite();
    const { data: asset } = await uploadAsset({ file });
    if (!asset) return;
    // More may have been written or attached while it was on its way.
    const { files = [] } = store.getState().chatDrafts[threadId] ?? {};
    dispatch(
      draftChanged({
        threadId,
        change: { files: [...files, { id: asset.id, name: asset.name ?? file.name }] },
      }),
    );
  };

  const placeholder = isGone
    ? t('dm.deactivatedPlaceholder')
    : t(maySend ? 'dm.composerPlaceholder' : 'dm.readOnlyPlaceholder');
  return (
    <div className="border-t px-4 py-3">
      {isGone && (
        <Alert
          type="warning"
          message={t('dm.deactivatedTitle', { name })}
          description={t('dm.deactivatedBody')}
          className="mb-3"
        />
      )}
      {!isGone && !maySend && <p className="mb-2 text-sm text-neutral-500">{t('dm.readOnly')}</p>}
      {draft.files.length > 0 && (
        <ul className="mb-2 flex flex-wrap gap-1.5">
          {draft.files.map(({ id, name: fileName }) => (
            <li
              key={id}
              className="flex max-w-full items-center gap-1.5 rounded-md border py-0.5 pl-2 text-sm"
            >
              <Paperclip size={13} className="shrink-0" aria-hidden />
              <span title={fileName} className="truncate">
                {fileName}
              </span>
              <button
                type="button"
                aria-label={`Remove ${fileName}`}
                onClick={() => change({ files: draft.files.filter(file => file.id !== id) })}
                className="grid size-6 cursor-pointer place-items-center rounded text-neutral-500 hover:text-neutral-900"
              >
                <X size={13} aria-hidden />
              </button>
            </li>
          ))}
        </ul>
      )}
      <div data-kept-draft>
        <MessageComposer
          value={draft.text}
          onChange={text => change({ text })}
          onSend={() => void send()}
          placeholder={placeholder}
          disabled={isGone || !maySend}
          hasContent={draft.text.trim() !== '' || draft.files.length > 0}
          isSending={isSending}
          onAttach={() => picker.current?.click()}
          isAttaching={isUploading}
          sendLabel={t('dm.send')}
        />
      </div>
      <input
        ref={picker}
        type="file"
        hidden
        accept={ASSET_UPLOAD_ACCEPT}
        onChange={event => void attach(event)}
      />
    </div>
  );
};
