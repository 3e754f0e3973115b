import { z } from 'zod';
import { exactText } from './texts.ts';

/** An "asset" is kept as a file of the firm; a "chat" file is read for the assistant. */
export type UploadKind = 'asset' | 'chat';

const MB = 1024 * 1024;
export const UPLOAD_MAX_BYTES: Record<UploadKind, number> = { asset: 25 * MB, chat: 5 * MB };

/** Far longer than systems allow: what is kept of it is shorter. */
export const FILE_NAME_MAX_LENGTH = 1000;

export const presignUploadBody = z.object({
  fileName: exactText(FILE_NAME_MAX_LENGTH).min(1),
  /** Empty when the sender's system knows no media type for the file. */
  contentType: exactText(500),
  size: z.int().min(0),
  /** Attaches an asset to this task. */
  taskId: z.uuid().optional(),
});
export type PresignUploadBody = z.infer<typeof presignUploadBody>;

/** Where the bytes of an upload go, with the headers that the storage wants to see. */
export type PresignedUpload = { uploadId: string; uploadUrl: string; headers?: Record<string, string> };

/** A stored file. Its storage key has had several names; the first of `key`, `s3Key`, `assetKey`, `id` counts. */
export type AssetRecord = {
  id?: string;
  key?: string;
  s3Key?: string;
  assetKey?: string;
  fileName?: string;
  name?: string;
  mimeType?: string;
  size?: number;
};

/** A short-lived address that anyone may read: bare, or under one of these names. */
export type AssetReadUrl = string | { url?: string; readUrl?: string; signedUrl?: string };
