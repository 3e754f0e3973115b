import {
  type PresignedUpload,
  type PresignUploadBody,
  UPLOAD_MAX_BYTES,
  type UploadKind,
} from '@morvela/contract/assets';
import type { FetchArgs, QueryReturnValue } from '@reduxjs/toolkit/query/react';
import { type ApiError, isUnanswered } from '../requests/apiErrors.ts';
import { FILE_TIMEOUT_MS } from '../requests/timeouts.ts';

type Result = QueryReturnValue<unknown, ApiError>;

type UploadOptions = {
  /** Sends a request through the API client. */
  request: (request: FetchArgs) => Result | PromiseLike<Result>;
  /** Attaches an asset to this task. */
  taskId?: string;
  /** Takes the bytes to the storage address. */
  sendToStorage?: (url: string, request: RequestInit) => Promise<Response>;
};

export const FILE_TOO_LARGE = 'FILE_TOO_LARGE';

const ENDPOINTS: Record<UploadKind, { uploads: string; legacy: string }> = {
  asset: { uploads: '/assets/uploads', legacy: '/assets/upload' },
  chat: { uploads: '/chat/attachments/uploads', legacy: '/chat/attachments/extract' },
};

/** The address for presigned uploads is missing or out of reach; the older way may still work. */
const FALLBACK_STATUSES: ReadonlySet<ApiError['status']> = new Set([404, 405, 'FETCH_ERROR']);

export const formatMb = (bytes: number) => `${Math.floor(bytes / (1024 * 1024))} MB`;

export const isWithinUploadLimit = (file: Pick<File, 'size'>, kind: UploadKind) =>
  file.size <= UPLOAD_MAX_BYTES[kind];

export const toAsciiFileName = (name: string) =>
  name
    .replace(/[\u200B-\u200D\uFEFF]/g, '')
    .replace(/[\u00A0\u202F]/g, ' ')
    .normalize('NFD')
    .replace(/[^ -~]/g, '');

const isPresignedUpload = (value: unknown): value is PresignedUpload => {
  const { uploadId, uploadUrl } = (value ?? {}) as Partial<PresignedUpload>;
  return typeof uploadId === 'string' && typeof uploadUrl === 'string';
};

/** The storage has no words for the person, so `data` is no record that a toast would show. */
const storageRefusal = (status: number) =>
  ({ status, data: 'Upload to storage failed' }) as unknown as ApiError;

const uploadThroughBackend = async (file: File, kind: UploadKind, { request, taskId }: UploadOptions) => {
  const body = new FormData();
  body.append('file', file, kind === 'asset' ? toAsciiFileName(file.name) : file.name);
  return request({ url: ENDPOINTS[kind].legacy, method: 'POST', body, params: { taskId } });
};

/** Uploads that the backend may have taken without being heard, by what was sent. */
const unconfirmed = new Map<string, string>();

/**
 * Uploads a file: its bytes go straight to the storage address that the backend gives, and the backend then
 * answers what it made of them. Every failure comes back as a value.
 */
export const uploadViaPresign = async (
  file: File,
  kind: UploadKind,
  options: UploadOptions,
): Promise<Result> => {
  const { request, sendToStorage = fetch } = options;
  const taskId = kind === 'asset' ? options.taskId : undefined;
  const maxBytes = UPLOAD_MAX_BYTES[kind];
  if (!isWithinUploadLimit(file, kind)) {
    const error = `File exceeds the ${formatMb(maxBytes)} limit`;
    return { error: { status: 'CUSTOM_ERROR', error, data: { code: FILE_TOO_LARGE, maxBytes } } };
  }

  const { uploads } = ENDPOINTS[kind];
  const content = JSON.stringify([kind, taskId, file.name, file.type, file.size, file.lastModified]);
  const confirm = async (uploadId: string) => {
    const answer = await request({
      url: `${uploads}/${encodeURIComponent(uploadId)}/confirm`,
      method: 'POST',
    });
    if (answer.error) unconfirmed.set(content, uploadId);
    else unconfirmed.delete(content);
    return answer;
  };
  // Another try after a lost answer must not make a second file.
  const earlierId = unconfirmed.get(content);
  const earlier = earlierId === undefined ? undefined : await confirm(earlierId);
  if (earlier && (!earlier.error || isUnanswered(earlier.error))) return earlier;

  const presignBody: PresignUploadBody = {
    fileName: file.name,
    contentType: file.type,
    size: file.size,
    taskId,
  };
  const presign = await request({ url: `${uploads}/presign`, method: 'POST', body: presignBody });
  if (presign.error) {
    return FALLBACK_STATUSES.has(presign.error.status)
      ? uploadThroughBackend(file, kind, { ...options, taskId })
      : { error: presign.error };
  }

  const { data: target } = (presign.data ?? {}) as { data?: unknown };
  if (!isPresignedUpload(target)) {
    return { error: { status: 'CUSTOM_ERROR', error: 'Malformed presign response' } };
  }

  try {
    const { ok, status } = await sendToStorage(target.uploadUrl, {
      method: 'PUT',
      headers: target.headers,
      body: file,
      signal: AbortSignal.timeout(FILE_TIMEOUT_MS),
    });
    if (!ok) return { error: storageRefusal(status) };
  } catch (error) {
    return { error: { status: 'FETCH_ERROR', error: (error as Error).message } };
  }

  return confirm(target.uploadId);
};
