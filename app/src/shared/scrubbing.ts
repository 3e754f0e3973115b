import type { Breadcrumb, Event } from '@sentry/electron/renderer';

/** What error reports of the host and of the screens must not carry out of the machine. */
const REDACTED = '[redacted]';

/** In this order: a GSTIN holds a PAN, and must go as a whole. */
const SENSITIVE_VALUE_PATTERNS = [
  /\b\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]\b/g, // GSTIN
  /\b[A-Z]{5}\d{4}[A-Z]\b/g, // PAN
  /\b[2-9]\d{11}\b/g, // Aadhaar number
  // The bounds of the next two: without them, a long text without blanks would take seconds.
  /\beyJ[\w-]{1,1000}\.[\w-]+\.[\w-]+/g, // identity token
  // e-mail address
  /\b[\w.%+-]{1,254}@[A-Za-z0-9.-]{1,254}\.[A-Za-z]{2,}\b/g,
];

const SENSITIVE_KEY_PATTERN =
  /^(authorization|cookie|set-cookie|password|token|accesstoken|idtoken|refreshtoken|secret|apikey|api_key|pan|gstin|aadhaar|otp)$/i;

type Data = Record<string, unknown>;

export const scrubText = (text: string) =>
  SENSITIVE_VALUE_PATTERNS.reduce((scrubbed, pattern) => scrubbed.replace(pattern, REDACTED), text);

const scrubEntries = (data: Data, scrubValue: (value: unknown) => unknown): Data =>
  Object.fromEntries(
    Object.entries(data).map(([key, value]) => [
      key,
      SENSITIVE_KEY_PATTERN.test(key) ? REDACTED : scrubValue(value),
    ]),
  );

/** One level deep; `scrubEvent` goes on before anything leaves. */
export const scrubData = <Given extends Data | undefined>(data: Given) =>
  (data && scrubEntries(data, value => (typeof value === 'string' ? scrubText(value) : value))) as Given;

/** At any depth. An object that holds itself is cut where it would begin again. */
export const scrubDeep = (value: unknown, holders: readonly object[] = []): unknown => {
  if (typeof value === 'string') return scrubText(value);
  if (typeof value !== 'object' || value === null) return value;
  if (holders.includes(value)) return '[circular]';
  const inside = [...holders, value];
  if (Array.isArray(value)) return value.map(item => scrubDeep(item, inside));
  return scrubEntries(value as Data, item => scrubDeep(item, inside));
};

/**
 * A breadcrumb as it may be recorded. Replays send it like this, so nothing nested stays: only what was printed has
 * any, and that can be of any size.
 */
export const toRecordedBreadcrumb = ({ message, data = {}, ...breadcrumb }: Breadcrumb): Breadcrumb => ({
  ...breadcrumb,
  message: message && scrubText(message),
  data: Object.fromEntries(Object.entries(scrubData(data)).filter(([, value]) => typeof value !== 'object')),
});

const scrubBreadcrumb = (breadcrumb: Breadcrumb) => {
  if (breadcrumb.message) breadcrumb.message = scrubText(breadcrumb.message);
  if (breadcrumb.data) breadcrumb.data = scrubDeep(breadcrumb.data) as Data;
};

/** Scrubs a report in place, just before it is sent. */
export const scrubEvent = <Report extends Event>(event: Report): Report => {
  if (typeof event.message === 'string') event.message = scrubText(event.message);
  for (const exception of event.exception?.values ?? []) {
    if (exception.value) exception.value = scrubText(exception.value);
  }
  event.breadcrumbs?.forEach(scrubBreadcrumb);
  const { request, extra, contexts, spans, urls } = event as Report & { urls?: string[] };
  // An error's own fields and the answers it quotes are nested here; traces and replays show addresses.
  for (const [part, value] of Object.entries({ request, extra, contexts, spans, urls })) {
    if (value) Object.assign(event, { [part]: scrubDeep(value) });
  }
  return event;
};
