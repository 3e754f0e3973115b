import { type AssistantAttachment, MAX_ASSISTANT_FILES } from '@morvela/contract/assistant';
import { useRef, useState } from 'react';
import { isWithinUploadLimit } from '../../assets/uploadViaPresign.ts';
import { useExtractChatAttachmentMutation } from '../../assets/chatAttachmentsApi.ts';

type Outcome =
  | { status: 'uploading' }
  | { status: 'ready'; text: string }
  | { status: 'error'; errorMessage: string };

/** A file that waits for the next question. Once it is ready, the assistant can read its text. */
export type PendingAttachment = { localId: string; fileName: string; mimeType: string } & Outcome;

const TOO_LARGE: Outcome = { status: 'error', errorMessage: 'File exceeds 5 MB' };
const NOT_READ: Outcome = { status: 'error', errorMessage: 'Extraction failed' };

export const usePendingAttachments = () => {
  const [files, setFiles] = useState<PendingAttachment[]>([]);
  const [extractText] = useExtractChatAttachmentMutation();
  /** An upload that waits its turn need not begin once its file was taken away. */
  const removed = useRef(new Set<string>());

  const settle = (localId: string, outcome: Outcome) =>
    setFiles(present => present.map(file => (file.localId === localId ? { ...file, ...outcome } : file)));

  /** Takes as many as there is room for, and uploads them one after the other. */
  const add = async (chosen: File[]) => {
    const taken = chosen.slice(0, MAX_ASSISTANT_FILES - files.length).map(file => {
      const outcome: Outcome = isWithinUploadLimit(file, 'chat') ? { status: 'uploading' } : TOO_LARGE;
      return {
        file,
        chip: { localId: crypto.randomUUID(), fileName: file.name, mimeType: file.type, ...outcome },
      };
    });
    setFiles(present => [...present, ...taken.map(({ chip }) => chip)]);
    for (const { file, chip } of taken) {
      if (chip.status !== 'uploading' || removed.current.has(chip.localId)) continue;
      const { data } = await extractText(file);
      settle(chip.localId, data ? { status: 'ready', text: data.text } : NOT_READ);
    }
  };

  return {
    files,
    isFull: files.length >= MAX_ASSISTANT_FILES,
    isUploading: files.some(({ status }) => status === 'uploading'),
    ready: files.flatMap((file): AssistantAttachment[] => {
      if (file.status !== 'ready') return [];
      const { fileName, mimeType, text } = file;
      return [{ fileName, mimeType, text }];
    }),
    add,
    remove: (localId: string) => {
      removed.current.add(localId);
      setFiles(present => present.filter(file => file.localId !== localId));
    },
    clear: () => setFiles([]),
  };
};

export type PendingAttachments = ReturnType<typeof usePendingAttachments>;
