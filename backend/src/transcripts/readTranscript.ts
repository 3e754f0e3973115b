import type { HuddleTranscriptPage } from '@morvela/contract/huddles';
import { and, asc, eq, gt, inArray, min, ne } from 'drizzle-orm';
import { inFirm, type Tx } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { huddleRecordings } from '../huddles/huddleTable.ts';
import { findOwnHuddle } from '../huddles/recordings.ts';
import { members } from '../users/userTables.ts';
import { huddleSegments } from './segmentTable.ts';

const PAGE_SIZE = 200;

/** What was understood, after the segment `after`, with the names of those who spoke. */
export const readSegments = async (tx: Tx, huddleId: string, after = -1, limit = 100_000) => {
  const segments = await tx
    .select()
    .from(huddleSegments)
    .where(
      and(eq(huddleSegments.huddleId, huddleId), ne(huddleSegments.text, ''), gt(huddleSegments.idx, after)),
    )
    .orderBy(asc(huddleSegments.idx))
    .limit(limit);
  const userIds = [...new Set(segments.map(({ userId }) => userId))];
  const speakers = await tx
    .select({ userId: members.userId, name: members.name })
    .from(members)
    .where(inArray(members.userId, userIds));
  const names = new Map(speakers.map(({ userId, name }) => [userId, name]));
  return { segments, speakers, nameOf: (userId: string) => names.get(userId) ?? 'Somebody' };
};

export const readTranscript = (member: Member, huddleId: string, cursor?: string) =>
  inFirm(member, async (tx): Promise<HuddleTranscriptPage> => {
    await findOwnHuddle(tx, member, huddleId);
    const after = cursor === undefined ? -1 : Number(cursor);
    const { segments, speakers } = await readSegments(tx, huddleId, after, PAGE_SIZE + 1);
    const shown = segments.slice(0, PAGE_SIZE);
    const [recording] = await tx
      .select({ startedAt: min(huddleRecordings.startedAt) })
      .from(huddleRecordings)
      .where(eq(huddleRecordings.huddleId, huddleId));
    return {
      recordingStartedAt: recording?.startedAt?.toISOString() ?? null,
      segments: shown.map(({ idx, startMs, userId, text }) => ({
        idx,
        startMs,
        speakerUserId: userId,
        text,
      })),
      speakers,
      nextCursor: segments.length > PAGE_SIZE ? String(shown.at(-1)?.idx) : null,
    };
  });
