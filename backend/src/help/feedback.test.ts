import type { FeedbackIssue, FeedbackStatus } from '@morvela/contract/feedback';
import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { addMember } from '../users/addMember.ts';
import { aFirm, callerWith } from '../testing/aFirm.ts';

test('a person rates the application once, in however many firms', async () => {
  const [firm, secondFirm] = [await aFirm(), await aFirm()];
  const person = await firm.person('STAFF');
  await acrossFirms(tx =>
    addMember(tx, secondFirm.id, { email: person.email, name: 'Asha', roleCode: 'PARTNER' }),
  );
  expect((await person.get('/feedback/status')).data).toEqual({ hasRated: false, myRating: null });
  const { data: myRating } = await person.post('/feedback/rating', { rating: 4, comment: '  ' });
  expect(myRating).toMatchObject({ rating: 4, comment: null });

  const elsewhere = callerWith(person.token, secondFirm.id);
  expect(await elsewhere.post('/feedback/rating', { rating: 1 })).toMatchObject({ status: 409 });
  const { data: status } = await elsewhere.get<FeedbackStatus>('/feedback/status');
  expect(status).toEqual({ hasRated: true, myRating });
});

test('a reported issue is seen by its author alone, with its screenshot', async () => {
  const firm = await aFirm();
  const [author, colleague] = [await firm.person('STAFF'), await firm.person()];
  const form = new FormData();
  form.append('file', new File(['pixels'], 'Screen.png', { type: 'image/png' }));
  const { data: asset } = await author.post('/assets/upload', form);

  const report = { title: ' Export ', description: 'Stays empty', screenshotAssetId: asset.id };
  await Promise.all([author.post('/feedback/issues', report), author.post('/feedback/issues', report)]);
  const { data: issues } = await author.get<FeedbackIssue[]>('/feedback/issues');
  expect(issues).toMatchObject([{ title: 'Export', isResolved: false, hasScreenshot: true }]);

  const { data: issue } = await author.get<FeedbackIssue>(`/feedback/issues/${issues[0]?.id}`);
  expect(issue.screenshot?.fileName).toBe('Screen.png');
  expect(await fetch(issue.screenshot?.url ?? '').then(answer => answer.text())).toBe('pixels');
  expect((await colleague.get('/feedback/issues')).data).toEqual([]);
  expect(await colleague.get(`/feedback/issues/${issue.id}`)).toMatchObject({ status: 404 });
});
