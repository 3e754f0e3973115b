import { EventEmitter } from 'node:events';
import { runInSystemPage, systemEvents } from './systemPage.ts';

type Options = { title: string; body?: string; silent?: boolean };

const EVENTS = { click: 'click', close: 'close', error: 'failed' };

/** One of the system's notifications, which the browser shows for us. */
export class Notification extends EventEmitter {
  static isSupported = () => true;
  static #count = 0;

  readonly #options: Options;

  constructor(options: Options) {
    super();
    this.#options = options;
  }

  show() {
    const id = ++Notification.#count;
    for (const [reported, event] of Object.entries(EVENTS)) {
      systemEvents.once(`notification ${id} ${reported}`, () => this.emit(event, {}));
    }
    runInSystemPage(showInPage, id, this.#options, Object.keys(EVENTS)).catch((error: Error) =>
      this.emit('failed', {}, error.message),
    );
  }
}

const showInPage = (
  report: (event: string) => void,
  id: number,
  { title, ...options }: Options,
  events: string[],
) => {
  const notification = new window.Notification(title, options);
  for (const event of events) {
    notification.addEventListener(event, () => report(`notification ${id} ${event}`));
  }
};
