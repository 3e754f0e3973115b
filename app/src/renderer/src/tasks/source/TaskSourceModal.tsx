import type { TaskSourceRef } from '@morvela/contract/tasks';
import { Modal, Spinner } from '@morvela/ui';
import { useGetTaskSourceQuery } from '../tasksApi.ts';
import { SourceBody } from './SourceBody.tsx';
import { Unavailable } from './Unavailable.tsx';

const KIND_TITLE: Partial<Record<string, string>> = {
  EMAIL: 'Source Email',
  WHATSAPP: 'Source WhatsApp Message',
  NOTICE: 'Source Notice',
  CALENDAR: 'Source Compliance Event',
};

type Props = { taskId: string; sourceRef: TaskSourceRef; open: boolean; onClose: () => void };

/** What the task was made from, beside the task. */
export const TaskSourceModal = ({ taskId, sourceRef, open, onClose }: Props) => (
  <Modal
    open={open}
    onCancel={onClose}
    title={KIND_TITLE[sourceRef.kind ?? ''] ?? 'Source'}
    width={860}
    footer={null}
    // Clear of the title bar, and with as much room for the source as the window has.
    className="top-15"
    destroyOnHidden
  >
    <SourceContent taskId={taskId} />
  </Modal>
);

const SourceContent = ({ taskId }: { taskId: string }) => {
  const { data: source, isFetching, isError } = useGetTaskSourceQuery(taskId);
  if (isFetching) {
    return (
      <div className="flex items-center justify-center gap-2 py-10 text-[13px] text-neutral-500">
        <Spinner size="small" />
        Loading source…
      </div>
    );
  }
  if (isError || !source) return <Unavailable reason="Could not load the source content." />;
  return <SourceBody taskId={taskId} source={source} />;
};
