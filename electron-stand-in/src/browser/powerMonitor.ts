import { EventEmitter } from 'node:events';
import { runInSystemPage, systemEvents } from './systemPage.ts';

const TICK_MS = 10_000;
/** The browser tells no earlier that its user is idle. */
const IDLE_AFTER_MS = 60_000;

type IdleState = 'active' | 'idle' | 'locked' | 'unknown';

class PowerMonitor extends EventEmitter {
  #isWatching = false;
  #idleSince: number | null = null;
  #isLocked: boolean | null = null;

  constructor() {
    super();
    // Time that is missing between two ticks was slept away. The start of a sleep can't be noticed.
    let lastTick = Date.now();
    setInterval(() => {
      const now = Date.now();
      if (now - lastTick > 3 * TICK_MS) this.emit('resume');
      lastTick = now;
    }, TICK_MS).unref();
  }

  /** In seconds; anything below a minute reads as 0. */
  getSystemIdleTime() {
    this.#watch();
    return this.#idleSince === null ? 0 : Math.floor((Date.now() - this.#idleSince) / 1000);
  }

  getSystemIdleState(idleThreshold: number): IdleState {
    const idleTime = this.getSystemIdleTime();
    if (this.#isLocked === null) return 'unknown';
    if (this.#isLocked) return 'locked';
    return idleTime >= idleThreshold ? 'idle' : 'active';
  }

  /** Begins with the first question: until the browser has answered, nothing is known. */
  #watch() {
    if (this.#isWatching) return;
    this.#isWatching = true;
    systemEvents.on('active', () => (this.#idleSince = null));
    systemEvents.on('idle', () => (this.#idleSince ??= Date.now() - IDLE_AFTER_MS));
    systemEvents.on('locked', () => (this.#isLocked = true));
    systemEvents.on('unlocked', () => {
      if (this.#isLocked) this.emit('unlock-screen');
      this.#isLocked = false;
    });
    runInSystemPage(watchInPage, IDLE_AFTER_MS).catch(() => {});
  }
}

type Detector = EventTarget & {
  userState: string;
  screenState: string;
  start: (options: { threshold: number }) => Promise<void>;
};

const watchInPage = (report: (event: string) => void, threshold: number) => {
  const { IdleDetector } = window as unknown as { IdleDetector: new () => Detector };
  const detector = new IdleDetector();
  detector.addEventListener('change', () => {
    report(detector.userState);
    report(detector.screenState);
  });
  return detector.start({ threshold });
};

export const powerMonitor = new PowerMonitor();
