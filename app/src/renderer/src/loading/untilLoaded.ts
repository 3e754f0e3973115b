const FIRST_RETRY_MS = 2000;
const MAX_RETRY_MS = 30_000;

/** For code that the page can do without for a while: what a dropped line keeps away is asked for until it comes. */
export const untilLoaded =
  <Code>(load: () => Promise<Code>, retryMs = FIRST_RETRY_MS): (() => Promise<Code>) =>
  () =>
    load().catch(async () => {
      await new Promise(resolve => setTimeout(resolve, retryMs));
      return untilLoaded(load, Math.min(2 * retryMs, MAX_RETRY_MS))();
    });
