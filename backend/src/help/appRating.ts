import type { AppRating, FeedbackStatus, RatingBody } from '@morvela/contract/feedback';
import { eq } from 'drizzle-orm';
import { inFirm } from '../database/database.ts';
import type { Member } from '../http/member.ts';
import { conflict } from '../http/refusals.ts';
import { appRatings } from './feedbackTables.ts';

export const getFeedbackStatus = (member: Member): Promise<FeedbackStatus> =>
  inFirm(member, async tx => {
    const [rating] = await tx.select().from(appRatings).where(eq(appRatings.userId, member.userId));
    return { hasRated: rating !== undefined, myRating: rating ? toAppRating(rating) : null };
  });

export const rateApp = (member: Member, rating: RatingBody): Promise<AppRating> =>
  inFirm(member, async tx => {
    const [given] = await tx
      .insert(appRatings)
      .values({ ...rating, userId: member.userId })
      .onConflictDoNothing()
      .returning();
    if (!given) throw conflict('You have already rated Morvela.');
    return toAppRating(given);
  });

const toAppRating = ({ rating, comment, createdAt }: typeof appRatings.$inferSelect): AppRating => ({
  rating,
  comment,
  createdAt: createdAt.toISOString(),
});
