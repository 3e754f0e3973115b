import type { ButtonVariant } from '@morvela/ui';

export type ConfirmOptions = {
  title?: string;
  okText?: string;
  cancelText?: string;
  /** "danger" for what can't be undone. */
  variant?: ButtonVariant;
};

export type ConfirmRequest = ConfirmOptions & {
  content: string;
  resolve: (isConfirmed: boolean) => void;
};

let listener: ((request: ConfirmRequest) => void) | undefined;

export const registerConfirmListener = (onRequest: (request: ConfirmRequest) => void) => {
  listener = onRequest;
  return () => {
    if (listener === onRequest) listener = undefined;
  };
};

/** Asks a yes/no question. Whoever closes the dialog any other way has said no. */
export const confirmDialog = (content: string, options: ConfirmOptions = {}) =>
  new Promise<boolean>(resolve => {
    if (listener) listener({ ...options, content, resolve });
    else resolve(false);
  });
