import { MAX_SPANS_PER_REQUEST, type SpeechSpan } from '@morvela/contract/huddles';
import { store } from '../../store/store.ts';
import { huddlesApi } from '../huddlesApi.ts';

const MIN_SPAN_MS = 250;
const MAX_BUFFERED_SPANS = 2000;
const FLUSH_INTERVAL_MS = 120_000;

/** When the person spoke in the running call, as far as the server has not been told. */
let huddleId: string | null = null;
let openAt: number | null = null;
let spans: SpeechSpan[] = [];
let timer: ReturnType<typeof setInterval> | undefined;

const keep = (added: SpeechSpan[]) => {
  spans = added.slice(-MAX_BUFFERED_SPANS);
};

const toTime = (ms: number) => new Date(ms).toISOString();

export const closeOpenSpan = () => {
  const now = Date.now();
  if (openAt !== null && now - openAt >= MIN_SPAN_MS)
    keep([...spans, { startAt: toTime(openAt), endAt: toTime(now) }]);
  openAt = null;
};

export const markSpeaking = (speaks: boolean) => {
  if (!huddleId) return;
  if (speaks) openAt ??= Date.now();
  else closeOpenSpan();
};

/** Answers the spans that did not arrive. */
const send = async (id: string, sent: SpeechSpan[]) => {
  const failed: SpeechSpan[] = [];
  for (let start = 0; start < sent.length; start += MAX_SPANS_PER_REQUEST) {
    const part = sent.slice(start, start + MAX_SPANS_PER_REQUEST);
    const report = { id, sentAt: toTime(Date.now()), spans: part };
    const { error } = await store.dispatch(huddlesApi.endpoints.recordHuddleSpeech.initiate(report));
    if (error) failed.push(...part);
  }
  return failed;
};

const flush = async () => {
  const id = huddleId;
  if (!id || spans.length === 0) return;
  const sent = spans;
  spans = [];
  const failed = await send(id, sent);
  if (huddleId === id) keep([...failed, ...spans]);
};

export const startSpeechReporter = (id: string) => {
  void stopSpeechReporter();
  huddleId = id;
  timer = setInterval(() => void flush(), FLUSH_INTERVAL_MS);
};

export const stopSpeechReporter = async () => {
  clearInterval(timer);
  closeOpenSpan();
  const [id, last] = [huddleId, spans];
  huddleId = null;
  spans = [];
  if (id && last.length > 0) await send(id, last);
};
