import { randomUUID } from 'node:crypto';
import { isDeepStrictEqual } from 'node:util';
import { expect, test } from 'vitest';
import { aFirm } from './aFirm.ts';

/** What only the backend decides, as somebody might send it along. */
const forged = {
  id: randomUUID(),
  firmId: randomUUID(),
  taskNumber: 'T-999',
  status: 'CLOSED',
  createdByUserId: randomUUID(),
  reportedToUserId: randomUUID(),
  reviewSubmittedAt: '2020-01-01T00:00:00.000Z',
  createdAt: '2020-01-01T00:00:00.000Z',
  rateAmount: 1,
  isAiGenerated: true,
  commentsTotal: 7,
  roleCode: 'MANAGING_PARTNER',
  permissions: ['*'],
};

test('nobody sets what only the backend decides', async () => {
  const firm = await aFirm();
  const partner = await firm.person();
  const task = { title: 'GSTR-1 for December', priority: 'HIGH' };

  const created = await partner.post('/tasks', { ...forged, ...task });
  const changed = await partner.put(`/tasks/${created.data.id}`, { ...forged, title: 'GSTR-1 for January' });
  const { data: kept } = await partner.get(`/tasks/${created.data.id}`);
  for (const answer of [created.data, changed.data, kept]) {
    expect(answer).toMatchObject({ status: 'PENDING', taskNumber: 'T-1', createdByUserId: partner.id });
    const accepted = Object.entries(forged).filter(([field, value]) =>
      isDeepStrictEqual(answer[field], value),
    );
    expect(accepted).toEqual([]);
  }
  expect(kept.title).toBe('GSTR-1 for January');
});
