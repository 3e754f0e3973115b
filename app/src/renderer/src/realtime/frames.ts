import type { FrameHandlers } from '../Feature.ts';
import type { ApiTag } from '../requests/apiTags.ts';
import { baseApi } from '../requests/baseApi.ts';
import { isRecord } from '../requests/isRecord.ts';
import { store } from '../store/store.ts';
import { catchUp } from './catchUp.ts';

type AnyHandlers = Record<string, ((data: never) => readonly ApiTag[] | Promise<unknown> | void) | undefined>;

let hearing: readonly FrameHandlers[] = [];

export const hearFrames = (handlers: readonly FrameHandlers[]) => {
  hearing = handlers;
};

const apply = async (handlers: AnyHandlers, type: string, data: object) => {
  const result = Object.hasOwn(handlers, type) ? handlers[type]?.(data as never) : undefined;
  if (Array.isArray(result)) store.dispatch(baseApi.util.invalidateTags([...result]));
  else await result;
};

/** Applies one message of the socket. One that nobody can use is dropped, and alone. */
export const handleFrame = (message: unknown) => {
  if (typeof message !== 'string') return;
  let frame: unknown;
  try {
    frame = JSON.parse(message);
  } catch {
    return;
  }
  if (!isRecord(frame) || typeof frame.type !== 'string') return;
  const { type, data } = frame;
  for (const handlers of hearing) {
    apply(handlers as AnyHandlers, type, isRecord(data) ? data : {}).catch((error: unknown) => {
      // The next frames still count, but nobody should overlook this one, or miss what it told.
      reportError(error);
      catchUp();
    });
  }
};
