/** The names that page and host call each other by; the first is gone before the page's own scripts run. */
export const TO_HOST = '__toHost';
const FROM_HOST = '__fromHost';

export type PageMessage =
  | { type: 'request'; id: number; channel: string; args: unknown[] }
  | { type: 'message'; channel: string; args: unknown[] }
  | { type: 'visibility'; isHidden: boolean };

export type HostMessage =
  | { type: 'answer'; id: number; value?: unknown; error?: string }
  | { type: 'message'; channel: string; args: unknown[] };

type Modules = (name: string) => unknown;

/** Runs in every frame of a page before the page's own scripts, and sees nothing but its arguments. */
const connectPage = (
  toHost: string,
  fromHost: string,
  runBridge: (require: Modules, module: { exports: object }, exports: object) => void,
) => {
  const scope = globalThis as unknown as Record<string, (text: string) => void>;
  const post = scope[toHost]!;
  delete scope[toHost];
  if (window !== window.top) return;

  const send = (message: object) =>
    post(
      JSON.stringify(message, (_key, value: unknown) =>
        value instanceof Uint8Array
          ? { $bytes: (value as unknown as { toBase64: () => string }).toBase64() }
          : value,
      ),
    );

  type Listener = (event: object, ...args: unknown[]) => void;
  const listeners: { channel: string; listener: Listener }[] = [];
  const requests = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  let lastId = 0;

  addEventListener(fromHost, event => {
    const message = (event as CustomEvent<HostMessage>).detail;
    if (message.type === 'message') {
      const heard = listeners.filter(({ channel }) => channel === message.channel);
      for (const { listener } of heard) listener({}, ...message.args);
      return;
    }
    const request = requests.get(message.id);
    requests.delete(message.id);
    if (message.error === undefined) request?.resolve(message.value);
    else request?.reject(new Error(message.error));
  });

  const ipcRenderer = {
    invoke: (channel: string, ...args: unknown[]) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        requests.set(id, { resolve, reject });
        send({ type: 'request', id, channel, args });
      }),
    send: (channel: string, ...args: unknown[]) => send({ type: 'message', channel, args }),
    on: (channel: string, listener: Listener) => listeners.push({ channel, listener }),
    off: (channel: string, listener: Listener) => {
      const index = listeners.findIndex(entry => entry.channel === channel && entry.listener === listener);
      if (index >= 0) listeners.splice(index, 1);
    },
  };
  const contextBridge = {
    exposeInMainWorld: (name: string, value: unknown) => Object.defineProperty(window, name, { value }),
  };
  const module = { exports: {} };
  runBridge(() => ({ contextBridge, ipcRenderer }), module, module.exports);

  document.addEventListener('visibilitychange', () =>
    send({ type: 'visibility', isHidden: document.visibilityState === 'hidden' }),
  );
  // The browser asks before it closes or leaves a page that has this listener; the stand-in answers.
  addEventListener('beforeunload', event => event.preventDefault());
};

export const pageScript = (bridgeSource: string) =>
  `(${connectPage.toString()})(${JSON.stringify(TO_HOST)}, ${JSON.stringify(FROM_HOST)}, (require, module, exports) => {
${bridgeSource}
});`;

export const readPageMessage = (payload: string) =>
  JSON.parse(payload, (_key, value: unknown) =>
    typeof value === 'object' && value !== null && '$bytes' in value
      ? new Uint8Array(Buffer.from(String(value.$bytes), 'base64'))
      : value,
  ) as PageMessage;

/** An expression that hands a message to the page. */
export const hostMessage = (message: HostMessage) =>
  `void dispatchEvent(new CustomEvent(${JSON.stringify(FROM_HOST)}, { detail: ${JSON.stringify(message)} }))`;
