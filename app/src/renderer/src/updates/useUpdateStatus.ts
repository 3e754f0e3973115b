import { useSyncExternalStore } from 'react';
import { check, getSnapshot, restart, subscribe } from './updateStore.ts';

export const useUpdateStatus = () => ({ ...useSyncExternalStore(subscribe, getSnapshot), check, restart });
