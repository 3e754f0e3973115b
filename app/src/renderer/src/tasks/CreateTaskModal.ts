import { lateDialog } from '../loading/lateDialog.tsx';

export const CreateTaskModal = lateDialog(() =>
  import('./create/CreateTaskModal.tsx').then(file => file.CreateTaskModal),
);
