import { useSyncExternalStore } from 'react';
import { huddleStore, type HuddleStoreState } from './huddleStore.ts';

/** What is selected must stay the same object while nothing changes. */
export const useHuddleSelector = <Selected>(select: (state: HuddleStoreState) => Selected): Selected =>
  useSyncExternalStore(huddleStore.subscribe, () => select(huddleStore.getState()));
