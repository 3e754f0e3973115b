import { lateScreen } from '../loading/screen.tsx';

/** Its code comes when a screen that offers it is there. */
export const CreateTaskModal = lateScreen(() =>
  import('./create/CreateTaskModal.tsx').then(file => file.CreateTaskModal),
);
