import { EventEmitter } from 'node:events';
import type { Duplex } from 'node:stream';
import type { CDPSession } from 'playwright-core';

/** The debugging protocol of the browser itself, or of one of its pages. */
export type Session = Pick<CDPSession, 'send' | 'on'>;

type Message = {
  id?: number;
  sessionId?: string;
  method: string;
  params: unknown;
  result?: unknown;
  error?: { message: string };
};

/** Speaks the debugging protocol over the two pipes of a browser that was just started. */
export const connect = (toBrowser: Duplex, fromBrowser: Duplex) => {
  const sessions = new Map<string | undefined, EventEmitter>();
  const pending = new Map<number, { resolve: (result: never) => void; reject: (error: Error) => void }>();
  let lastId = 0;

  const openSession = (sessionId?: string): Session => {
    const events = new EventEmitter();
    sessions.set(sessionId, events);
    const send: Session['send'] = (method, params) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        pending.set(id, { resolve, reject });
        toBrowser.write(`${JSON.stringify({ id, sessionId, method, params })}\0`);
      });
    return { send, on: events.on.bind(events) as unknown as Session['on'] };
  };

  const take = ({ id, sessionId, method, params, result, error }: Message) => {
    if (id === undefined) {
      sessions.get(sessionId)?.emit(method, params);
      return;
    }
    const request = pending.get(id);
    pending.delete(id);
    if (error) request?.reject(new Error(error.message));
    else request?.resolve(result as never);
  };

  let unfinished = '';
  fromBrowser.setEncoding('utf8').on('data', (text: string) => {
    const messages = (unfinished + text).split('\0');
    unfinished = messages.pop() ?? '';
    for (const message of messages) take(JSON.parse(message) as Message);
  });
  // A browser that ends while something is written to it is noticed by its exit.
  toBrowser.on('error', () => {});

  return openSession;
};
