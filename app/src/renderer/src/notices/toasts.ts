import type { ReactNode } from 'react';

export type ToastTone = 'success' | 'error' | 'warning' | 'info';

// The control kit is fetched with the first toast, or earlier when the page has nothing to do.
export const loadToastSurface = () => import('./floatingMessages.ts');

/** A toast takes the place of one with the same key that still shows. */
export const showToast = async (tone: ToastTone, text: ReactNode, key?: string) => {
  const { message } = await loadToastSurface();
  void message.open({ type: tone, content: text, key });
};

const show = (tone: ToastTone) => (text: ReactNode) => void showToast(tone, text);

/** One line that goes by itself. Every toast of the application shows on the same surface. */
export const toasts = {
  success: show('success'),
  error: show('error'),
  warning: show('warning'),
  info: show('info'),
};
