import { useState } from 'react';
import { showToast } from '../notices/toasts.ts';

/** Why a dialog's last attempt failed. Once the dialog is gone, a toast says so. */
export const useFailure = (isShown: () => boolean) => {
  const [error, setError] = useState('');
  const fail = (message: string) => {
    if (isShown()) setError(message);
    // The key that the failed call's own toast has, if there is one.
    else void showToast('error', message, `api-error:${message}`);
  };
  return { error, fail, clearError: () => setError('') };
};
