import { todayInIndia } from '../firms/today.ts';
import type { Member } from '../http/member.ts';
import { keepTriageDecision } from '../inbox/triageDecisions.ts';
import { settings } from '../settings.ts';
import { insightsByRules, type ReadMessage, summaryByRules } from './insightsByRules.ts';
import { readMessage } from './readMessage.ts';
import { readWithModel, toDecision, toInsights, toSummary } from './readWithModel.ts';

const KEPT_MS = 30 * 60_000;
const MOST_KEPT = 300;

type Reading = Awaited<ReturnType<typeof readWithModel>>;
/** Whoever opens a message asks for the summary and the insights at once: the model reads it one time. */
const readings = new Map<string, Promise<Reading>>();

export const summarize = async (member: Member, id: string) => {
  const message = await readMessage(member, id);
  const read = await readOnce(member, message);
  return read ? toSummary(read) : summaryByRules(message);
};

export const findInsights = async (member: Member, id: string) => {
  const message = await readMessage(member, id);
  const read = await readOnce(member, message);
  return read ? toInsights(id, read) : insightsByRules(message, todayInIndia());
};

/** Null where the firm's own rules have to do: there is no model, or it does not answer. */
const readOnce = async (member: Member, message: ReadMessage): Promise<Reading> => {
  if (!settings.languageModel.key || !message.text.trim()) return null;
  const key = `${member.firmId} ${message.id}`;
  const known = readings.get(key);
  if (known) return known;
  const reading = readWithModel(member, message, todayInIndia()).then(async read => {
    if (read) await keepTriageDecision(member, message.id, toDecision(read));
    return read;
  });
  const [oldest = ''] = readings.size >= MOST_KEPT ? readings.keys() : [];
  readings.delete(oldest);
  const forget = () => readings.delete(key);
  const answered = reading.catch((error: unknown) => {
    console.error('A message was read by the firm’s own rules:', error);
    forget();
    return null;
  });
  readings.set(key, answered);
  setTimeout(forget, KEPT_MS).unref();
  return answered;
};
