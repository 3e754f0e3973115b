import type { SpeechReportBody } from '@morvela/contract/huddles';
import { and, eq, sql } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { huddles, huddleSpeech } from './huddleTable.ts';

/** As well as a clock can tell. */
const isPast = (moment: Date) => moment.getTime() < Date.now() + 10_000;

/** Also for a call that has just ended. Without effect for whoever was not in it. */
export const recordSpeech = ({ firmId, userId }: Member, huddleId: string, report: SpeechReportBody) =>
  inFirm({ firmId }, async tx => {
    const [own] = await tx
      .select({ startedAt: huddles.startedAt })
      .from(huddles)
      .where(and(eq(huddles.id, huddleId), sql`${userId} = any (${huddles.participantIds})`));
    if (!own) return;
    // Their clock may be wrong by hours.
    const behindMs = Date.now() - Date.parse(report.sentAt);
    const toOurs = (time: string) => new Date(Date.parse(time) + behindMs);
    const spans = report.spans
      .map(({ startAt, endAt }) => ({
        firmId,
        huddleId,
        userId,
        startAt: toOurs(startAt),
        endAt: toOurs(endAt),
      }))
      .filter(({ startAt, endAt }) => startAt >= own.startedAt && endAt > startAt && isPast(endAt));
    if (spans.length > 0) await tx.insert(huddleSpeech).values(spans).onConflictDoNothing();
  });
