import { expect, test } from 'vitest';
import { acrossFirms } from '../database/database.ts';
import { aFirm, callerWith } from '../testing/aFirm.ts';
import { openWindow } from '../testing/openWindow.ts';
import { addMember } from '../users/addMember.ts';

const PATH = '/notifications/preferences';

test('a person’s preferences hold in all of their firms, and their windows hear of each change', async () => {
  const [firm, otherFirm] = [await aFirm(), await aFirm()];
  const [asha, ravi] = [await firm.person('STAFF'), await firm.person('STAFF')];
  await acrossFirms(tx =>
    addMember(tx, otherFirm.id, { email: asha.email, name: 'Asha', roleCode: 'STAFF' }),
  );
  const elsewhere = { ...asha, ...callerWith(asha.token, otherFirm.id), firmId: otherFirm.id };
  const [window, colleague] = [await openWindow(elsewhere), await openWindow(ravi)];
  expect((await asha.get(PATH)).data).toMatchObject({ quietStartMin: null, desktopMuted: [] });

  const quiet = { quietStartMin: 1320, quietEndMin: 420, timezone: 'Asia/Dubai' };
  await asha.put(PATH, { ...quiet, desktopMuted: ['TASK'] });
  expect(await window.hears('notification-preferences')).toMatchObject({ ...quiet, desktopMuted: ['TASK'] });
  await asha.put(PATH, { pausedUntil: '2027-01-05T18:00:00+05:30' });
  expect((await elsewhere.get(PATH)).data).toMatchObject({
    ...quiet,
    revision: 2,
    desktopMuted: ['TASK'],
    pausedUntil: '2027-01-05T12:30:00.000Z',
  });

  expect((await ravi.get(PATH)).data).toMatchObject({ revision: 0, desktopMuted: [] });
  expect(colleague.frames).toEqual([]);
  expect((await asha.put(PATH, { quietStartMin: 1440 })).status).toBe(400);
});
