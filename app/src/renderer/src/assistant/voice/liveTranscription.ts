import { CANNOT_HEAR } from '@morvela/contract/assistant';
import { screenSettings } from '../../../../shared/buildSettings.ts';
import { type ApiError, extractBackendErrorMessage } from '../../requests/apiErrors.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { store } from '../../store/store.ts';
import type { PcmBatch } from './recording.ts';
import { speechApi } from './speechApi.ts';

const REALTIME_PATH = '/v1/realtime?intent=transcription';
/** The provider's keys that may leave the backend begin so. */
const SHORT_LIVED_KEY = /^ek_/;
const CONNECT_TIMEOUT_MS = 6000;
/** More than six seconds of sound. */
const MAX_PENDING_AUDIO_BYTES = 320_000;
const MAX_SOCKET_BUFFER_BYTES = 512_000;

export type LiveTranscription = ReturnType<typeof createLiveTranscription>;

type Listeners = {
  /** The whole text so far, whenever it grows. */
  onText: (text: string) => void;
  /** Once at most. Whoever set up no speech at all says why. */
  onUnavailable: (reason?: string) => void;
};

/**
 * Shows what is said while it is said. It is only a preview, so it gives up at the first trouble: the whole recording is
 * written down afterwards anyway.
 */
export const createLiveTranscription = ({ onText, onUnavailable }: Listeners) => {
  let socket: WebSocket | undefined;
  let isReady = false;
  let isClosed = false;
  let waiting: PcmBatch[] = [];
  /** The provider cuts long speech into items. Only the first one is shown. */
  let itemId: string | undefined;
  let text = '';

  const close = () => {
    if (isClosed) return;
    isClosed = true;
    clearTimeout(patience);
    keyRequest.abort();
    waiting = [];
    socket?.close();
  };
  const giveUp = (reason?: string) => {
    if (isClosed) return;
    close();
    onUnavailable(reason);
  };
  const patience = setTimeout(giveUp, CONNECT_TIMEOUT_MS);

  const send = (batch: PcmBatch) => {
    if (socket?.readyState !== WebSocket.OPEN || socket.bufferedAmount > MAX_SOCKET_BUFFER_BYTES) giveUp();
    else socket.send(JSON.stringify({ type: 'input_audio_buffer.append', audio: toBase64(batch) }));
  };

  const sendWaiting = () => {
    isReady = true;
    clearTimeout(patience);
    for (const batch of waiting) if (!isClosed) send(batch);
    waiting = [];
  };

  const hear = (event: Record<string, unknown>) => {
    switch (event.type) {
      case 'session.created':
      case 'session.updated':
        if (!isRecord(event.session) || event.session.type !== 'transcription') giveUp();
        else if (!isReady) sendWaiting();
        return;
      case 'error':
      case 'conversation.item.input_audio_transcription.failed':
        giveUp();
        return;
      case 'input_audio_buffer.committed':
      case 'conversation.item.input_audio_transcription.delta':
        if (!isReady || typeof event.item_id !== 'string') return;
        itemId ??= event.item_id;
        if (itemId !== event.item_id || typeof event.delta !== 'string') return;
        text += event.delta;
        onText(text);
    }
  };

  const connect = (key: string) => {
    // The key travels as a protocol, since a page can send no headers with a socket.
    const protocols = ['realtime', `openai-insecure-api-key.${key}`];
    socket = new WebSocket(`${screenSettings.speechUrl}${REALTIME_PATH}`, protocols);
    socket.addEventListener('message', ({ data }) => {
      if (isClosed || typeof data !== 'string') return;
      const event = parseJson(data);
      if (event === undefined) giveUp();
      else if (isRecord(event)) hear(event);
    });
    socket.addEventListener('error', () => giveUp());
    socket.addEventListener('close', () => giveUp());
  };

  const keyRequest = store.dispatch(
    speechApi.endpoints.startLiveTranscription.initiate(undefined, { track: false }),
  );
  const begin = async () => {
    const { data, error } = await keyRequest;
    if (isClosed) return;
    if (data && SHORT_LIVED_KEY.test(data.token)) connect(data.token);
    else giveUp(refusedForGood(error as ApiError | undefined));
  };
  void begin();

  return {
    append: (batch: PcmBatch) => {
      if (isClosed) return;
      if (isReady) {
        send(batch);
        return;
      }
      waiting.push(batch);
      if (waiting.reduce((sum, { byteLength }) => sum + byteLength, 0) > MAX_PENDING_AUDIO_BYTES) giveUp();
    },
    /** Ends it without a word. */
    close,
  };
};

const refusedForGood = (error: ApiError | undefined) =>
  isRecord(error?.data) && error.data.code === CANNOT_HEAR ? extractBackendErrorMessage(error) : undefined;

const parseJson = (text: string): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
};

const toBase64 = (batch: PcmBatch) => btoa(String.fromCharCode(...new Uint8Array(batch)));
