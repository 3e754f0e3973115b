import { Modal, Spinner } from '@morvela/ui';
import { lateScreen } from '../loading/screen.tsx';

/** It brings the Markdown renderer along, which few people need here. */
const DocumentDetail = lateScreen(() =>
  import('../knowledgebase/DocumentDetail.tsx').then(file => file.DocumentDetail),
);

type Props = { documentId: string | undefined; onClose: () => void };

export const NotificationModal = ({ documentId, onClose }: Props) => (
  <Modal
    open={documentId !== undefined}
    onCancel={onClose}
    title="Notification"
    width={860}
    footer={null}
    destroyOnHidden
    classNames={{ body: 'max-h-[calc(100vh-240px)] overflow-y-auto' }}
  >
    <DocumentDetail id={documentId} meanwhile={<Spinner className="flex justify-center py-10" />} />
  </Modal>
);
