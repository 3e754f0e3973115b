import { toasts } from './toasts.ts';

/** The same object at every draw: effects that show a toast may name it among their inputs. */
export const useToast = () => toasts;
