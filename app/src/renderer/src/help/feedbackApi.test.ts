import { fakeBackend, refuse } from '../testing/fakeBackend.ts';
import { issueReportSchema, ratingSchema } from '@morvela/contract/feedback';
import { expect, test } from 'vitest';
import { store } from '../store/store.ts';
import { feedbackApi } from './feedbackApi.ts';

const { getFeedbackStatus, submitRating } = feedbackApi.endpoints;
const cachedStatus = () => getFeedbackStatus.select()(store.getState()).data;

test('an accepted rating shows at once, a refused one changes nothing', async () => {
  const notRated = { hasRated: false, myRating: null };
  fakeBackend({ 'GET /feedback/status': notRated, 'POST /feedback/rating': refuse(409, 'Rated already') });
  await store.dispatch(getFeedbackStatus.initiate());
  await store.dispatch(submitRating.initiate({ rating: 4 }));
  expect(cachedStatus()).toEqual(notRated);

  const rating = { rating: 4, comment: 'Good', createdAt: '2025-03-04T10:00:00Z' };
  // The status itself takes its time.
  fakeBackend({ 'GET /feedback/status': () => new Promise(() => {}), 'POST /feedback/rating': rating });
  await store.dispatch(submitRating.initiate({ rating: 4 }));
  expect(cachedStatus()).toEqual({ hasRated: true, myRating: rating });
});

test('what is sent is trimmed, and a blank comment is left out', () => {
  expect(JSON.stringify(ratingSchema.parse({ rating: 5, comment: '  ' }))).toBe('{"rating":5}');
  expect(ratingSchema.parse({ rating: 5, comment: ` ${'x'.repeat(1000)} ` }).comment).toHaveLength(1000);
  expect(ratingSchema.safeParse({ rating: 0 }).success).toBe(false);
  const wrong = issueReportSchema.safeParse({ title: ' ', description: '', screenshotAssetId: 'a' });
  expect(wrong.error?.issues.map(issue => issue.path[0])).toEqual([
    'title',
    'description',
    'screenshotAssetId',
  ]);
});
