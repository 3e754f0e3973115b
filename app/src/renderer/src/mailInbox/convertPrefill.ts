/** What is known of the task that a message is to become. */
export type ConvertPrefill = {
  title?: string;
  description?: string;
  priority?: string;
  category?: string;
  dueDate?: string;
  /** Finds the client. */
  senderAddress?: string;
  /** A single message of a WhatsApp conversation. */
  messageId?: string;
};
