import { nextTry } from './lineForCode.ts';

const FIRST_RETRY_MS = 2000;
const MAX_RETRY_MS = 30_000;

export const passed = (ms: number, signal?: AbortSignal) =>
  new Promise<void>(resolve => {
    setTimeout(resolve, signal?.aborted ? 0 : ms);
    signal?.addEventListener('abort', () => resolve(), { once: true });
  });

/** What a dropped line keeps away is asked for until it comes. */
export const untilLoaded =
  <Code>(load: () => Promise<Code>, retryMs = FIRST_RETRY_MS): (() => Promise<Code>) =>
  async () => {
    const signal = nextTry();
    try {
      return await load();
    } catch {
      await passed(retryMs, signal);
      return untilLoaded(load, Math.min(2 * retryMs, MAX_RETRY_MS))();
    }
  };
