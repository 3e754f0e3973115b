import { z } from 'zod';
import { text } from './texts.ts';

export const RATING_MIN = 1;
export const RATING_MAX = 5;

export const ISSUE_SCREENSHOT_ACCEPT = '.png,.jpg,.jpeg,.webp,image/png,image/jpeg,image/webp';
export const ISSUE_SCREENSHOT_MAX_MB = 5;

/** A comment of spaces only is left out. */
export const ratingSchema = z.object({
  rating: z.int().min(RATING_MIN).max(RATING_MAX),
  comment: text(1000)
    .transform(comment => comment || undefined)
    .optional(),
});
export type RatingBody = z.infer<typeof ratingSchema>;

export const issueReportSchema = z.object({
  title: text(200).min(1),
  description: text(5000).min(1),
  screenshotAssetId: z.uuid().optional(),
});
export type IssueReportBody = z.infer<typeof issueReportSchema>;

export type AppRating = { rating: number | null; comment?: string | null; createdAt: string };

/** A person rates the application once. */
export type FeedbackStatus = { hasRated: boolean; myRating: AppRating | null };

export type FeedbackIssue = {
  id: string;
  title: string;
  description: string;
  createdAt: string;
  isResolved: boolean;
  resolvedAt?: string | null;
  hasScreenshot: boolean;
  /** Only in the answer about a single issue. */
  screenshot?: { url?: string; fileName: string } | null;
};
