import {
  CopyObjectCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  HeadBucketCommand,
  HeadObjectCommand,
  paginateListObjectsV2,
  PutObjectCommand,
  S3Client,
  S3ServiceException,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import type { Readable } from 'node:stream';
import { Refusal } from '../http/refusals.ts';
import { CannotStart } from '../settings.ts';
import type { FileStore } from './fileStore.ts';
import { inFolder } from './inFolder.ts';

const SENDING_SECONDS = 15 * 60;
/** An address for reading stays the same for so long, which lets browsers keep what they have, and works as long again. */
const READING_SECONDS = 5 * 60;

/**
 * Files in an S3-compatible store. Windows send theirs to a place aside, from which it is moved once it counts: whoever
 * still holds the address for sending changes nothing any more.
 */
export const inBucket = async (storeUrl: string): Promise<FileStore> => {
  const { client, bucket, host } = connect(storeUrl);
  const sent = (id: string) => ({ Bucket: bucket, Key: `sent/${id}` });
  // The same order as in the data folder, so that one can be copied to the other.
  const kept = (id: string) => ({ Bucket: bucket, Key: `files/${id.slice(0, 2)}/${id}` });

  await client.send(new HeadBucketCommand({ Bucket: bucket })).catch((error: Error) => {
    throw new CannotStart(`The bucket "${bucket}" cannot be used at ${host}: ${reasonOf(error)}`, {
      cause: error,
    });
  });

  const find = (place: { Bucket: string; Key: string }) =>
    client.send(new HeadObjectCommand(place)).catch(nullIfMissing);

  return {
    write: async (id, bytes) => {
      // The store wants to know the length first, and a large file does not fit into memory.
      await inFolder.write(id, bytes);
      try {
        const file = { ContentLength: (await inFolder.settle(id, 0)) ?? 0, Body: await inFolder.read(id) };
        await client.send(new PutObjectCommand({ ...kept(id), ...file })).catch(refuse);
      } finally {
        await inFolder.remove(id);
      }
    },
    settle: async (id, announcedSize) => {
      const arrived = await find(sent(id));
      if (arrived?.ContentLength === announcedSize) {
        const source = { CopySource: `${bucket}/${sent(id).Key}`, CopySourceIfMatch: arrived.ETag };
        await client.send(new CopyObjectCommand({ ...kept(id), ...source })).catch(nullIfMissing);
        await client.send(new DeleteObjectCommand(sent(id))).catch(refuse);
      }
      return (await find(kept(id)))?.ContentLength ?? null;
    },
    read: async (id, part) => {
      const range = part && { Range: `bytes=${part.start}-${part.end}` };
      const { Body } = await client.send(new GetObjectCommand({ ...kept(id), ...range })).catch(refuse);
      return Body as Readable;
    },
    remove: async id => {
      for (const place of [sent(id), kept(id)])
        await client.send(new DeleteObjectCommand(place)).catch(refuse);
    },
    direct: {
      forSending: (id, { size, mimeType }) =>
        getSignedUrl(
          client,
          new PutObjectCommand({ ...sent(id), ContentLength: size, ContentType: mimeType }),
          { expiresIn: SENDING_SECONDS, signableHeaders: new Set(['content-length', 'content-type']) },
        ),
      forReading: (id, { type, disposition }) => {
        const period = READING_SECONDS * 1000;
        return getSignedUrl(
          client,
          new GetObjectCommand({
            ...kept(id),
            ResponseContentType: type,
            ResponseContentDisposition: disposition,
            ResponseCacheControl: 'private, max-age=3600, immutable',
          }),
          {
            expiresIn: 2 * READING_SECONDS,
            signingDate: new Date(Math.floor(Date.now() / period) * period),
          },
        );
      },
      removeLeftovers: async before => {
        for await (const page of paginateListObjectsV2({ client }, { Bucket: bucket, Prefix: 'sent/' }))
          for (const { Key, LastModified } of page.Contents ?? [])
            if (LastModified && LastModified < before)
              await client.send(new DeleteObjectCommand({ Bucket: bucket, Key }));
      },
    },
  };
};

/** https://KEY:SECRET@host/bucket?region=…; without a key in it, the usual places of the machine are asked for one. */
const connect = (storeUrl: string) => {
  const url = URL.parse(storeUrl);
  const bucket = url?.pathname.slice(1);
  if (!url || !bucket)
    throw new CannotStart('MORVELA_FILE_STORE must look like https://KEY:SECRET@host/bucket?region=…');
  const [username, password] = [url.username, url.password].map(decodeURIComponent);
  const client = new S3Client({
    endpoint: url.origin,
    region: url.searchParams.get('region') ?? 'us-east-1',
    ...(username && password && { credentials: { accessKeyId: username, secretAccessKey: password } }),
    forcePathStyle: true,
    // Not every store knows the newer checksums.
    requestChecksumCalculation: 'WHEN_REQUIRED',
    responseChecksumValidation: 'WHEN_REQUIRED',
    // One that is silent for so long is away.
    requestHandler: { connectionTimeout: 3000, socketTimeout: 10_000 },
    maxAttempts: 2,
  });
  return { client, bucket, host: url.host };
};

const statusOf = (error: Error) =>
  error instanceof S3ServiceException ? error.$metadata.httpStatusCode : undefined;

const reasonOf = (error: Error) => {
  const status = statusOf(error);
  if (status === 404) return 'there is none of this name.';
  if (status === 403) return 'the key does not open it.';
  return error.message;
};

const refuse = (error: Error): never => {
  console.error(`The file store does not do what it should: ${error.message}`);
  throw new Refusal(503, 'Files cannot be reached just now. Please try again in a moment.');
};

const nullIfMissing = (error: Error) => (statusOf(error) === 404 ? null : refuse(error));
