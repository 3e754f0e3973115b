import { exactText } from '@morvela/contract/texts';
import { z } from 'zod';
import { settings } from '../../settings.ts';

const LONGEST_MS = 60_000;

/** WhatsApp said no. `code` is 0 when it could not be asked at all. */
export class WhatsAppFailure extends Error {
  readonly code: number;
  constructor(code: number, message: string) {
    super(message);
    this.code = code;
  }
}

type Asked = {
  token?: string;
  method?: 'GET' | 'POST' | 'DELETE';
  body?: object | FormData;
  signal?: AbortSignal;
};

/** Asks the cloud interface. `path` is made of ids that are digits alone, and may end with a query. */
export const askWhatsApp = async <Answer>(
  path: string,
  schema: z.ZodType<Answer>,
  { token, method = 'GET', body, signal }: Asked = {},
): Promise<Answer> => {
  const isForm = body instanceof FormData;
  const response = await reach(`${settings.whatsApp.url}/${path}`, {
    method,
    headers: {
      ...(token && { authorization: `Bearer ${token}` }),
      ...(body && !isForm && { 'content-type': 'application/json' }),
    },
    ...(body && { body: isForm ? body : JSON.stringify(body) }),
    ...(signal && { signal }),
  });
  const answer: unknown = await response.json().catch(() => null);
  if (!response.ok) throw failureOf(answer, response.status);
  const { data } = schema.safeParse(answer);
  if (!data)
    throw new WhatsAppFailure(0, `WhatsApp answered ${method} /${path.split('?')[0]} in an unknown form`);
  return data;
};

/** The bytes behind an address that the interface itself has told. */
export const downloadFromWhatsApp = async (address: string, token: string) => {
  const { protocol, origin } = new URL(address);
  if (protocol !== 'https:' && origin !== new URL(settings.whatsApp.url).origin)
    throw new WhatsAppFailure(0, 'WhatsApp named an unsafe address for a file');
  const response = await reach(address, { headers: { authorization: `Bearer ${token}` } });
  if (!response.ok) throw failureOf(null, response.status);
  return Buffer.from(await response.arrayBuffer());
};

const reach = async (address: string, request: RequestInit) => {
  try {
    return await fetch(address, { signal: AbortSignal.timeout(LONGEST_MS), ...request });
  } catch (error) {
    throw new WhatsAppFailure(0, `WhatsApp could not be reached: ${String(error)}`);
  }
};

const refusal = z.object({
  error: z.object({
    code: z.number(),
    message: exactText(10_000).default(''),
    error_data: z.object({ details: exactText(10_000).default('') }).optional(),
  }),
});

const failureOf = (answer: unknown, status: number) => {
  const { error } = refusal.safeParse(answer).data ?? {};
  if (!error) return new WhatsAppFailure(0, `WhatsApp answered with the status ${status}`);
  return new WhatsAppFailure(error.code, error.error_data?.details || error.message);
};

/** Ids of the interface are digits, so that none can lead to another place of it. */
export const cloudId = z.string().max(50).regex(/^\d+$/);
