import { saveDownload } from '../../assets/saveDownload.ts';
import type { AttachmentItem } from '../../inbox/AttachmentList.tsx';
import { useDownloadTaskSourceAttachmentMutation } from '../tasksApi.ts';

/** Saves files of the message that a task was made from, for whoever sees the task. */
export const useEmailAttachmentDownload = ({ taskId }: { taskId: string }) => {
  const [download] = useDownloadTaskSourceAttachmentMutation();
  const openAttachment = async ({ id, name }: AttachmentItem) => {
    const answer = download({ taskId, attachmentId: id });
    try {
      saveDownload(await answer.unwrap(), name);
    } finally {
      // The store would keep the client's document in memory.
      answer.reset();
    }
  };
  return { openAttachment };
};
