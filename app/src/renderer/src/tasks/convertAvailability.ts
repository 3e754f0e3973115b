type Message = {
  canCreateTasks: boolean;
  /** A colleague's direct message is nobody's task. */
  isDm: boolean;
  /** The task that was made from the message already. */
  taskNumber?: string;
};

/** Whether a message can be made into a task. */
export const convertAvailability = ({
  canCreateTasks,
  isDm,
  taskNumber,
}: Message): 'hidden' | 'disabled' | 'enabled' => {
  if (!canCreateTasks || isDm) return 'hidden';
  return taskNumber ? 'disabled' : 'enabled';
};
