import { EventEmitter } from 'node:events';
import type { WebContents } from './webContents.ts';

type Sender = { sender: WebContents; senderFrame: { url: string } };
type Handler = (event: Sender, ...args: unknown[]) => unknown;

class IpcMain extends EventEmitter {
  #handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler) {
    if (this.#handlers.has(channel)) throw new Error(`${channel} has a handler already`);
    this.#handlers.set(channel, handler);
  }

  async answer(event: Sender, channel: string, args: unknown[]) {
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    return handler(event, ...args);
  }
}

export const ipcMain = new IpcMain();
