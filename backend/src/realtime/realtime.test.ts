import { once } from 'node:events';
import { eq, type SQL } from 'drizzle-orm';
import type { PgTable, PgUpdateSetSource } from 'drizzle-orm/pg-core';
import { afterEach, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { patience } from '../../../scripts/lib/patience.ts';
import { acrossFirms } from '../database/database.ts';
import { firms } from '../firms/firmTable.ts';
import { aFirm, type TestPerson } from '../testing/aFirm.ts';
import { often } from '../testing/often.ts';
import { connectTo, openWindow, PATIENCE } from '../testing/openWindow.ts';
import { testBackend } from '../testing/testBackend.ts';
import { members, users } from '../users/userTables.ts';
import { audience, publish } from './publish.ts';

afterEach(() => void vi.useRealTimers());

const ticketOf = async (person: TestPerson) => (await person.post('/ws/ticket')).data.ticket as string;

/** Whether a connection is let in, or the status that refuses it. */
const knock = async (query: string, origin?: string) => {
  const socket = await connectTo(query, origin);
  return new Promise(resolve => {
    socket.on('unexpected-response', (_request, { statusCode }) => resolve(statusCode));
    socket.on('open', () => {
      resolve('open');
      socket.terminate();
    });
  });
};

test('a ticket opens one socket, soon, and from our own pages', async () => {
  const firm = await aFirm();
  const person = await firm.person();
  const { address } = await testBackend();

  const ticket = await ticketOf(person);
  await expect(knock(`ticket=${ticket}`, address)).resolves.toBe('open');
  await expect(knock(`ticket=${ticket}`, address)).resolves.toBe(401);
  await expect(knock('', address)).resolves.toBe(401);
  await expect(knock(`ticket=${await ticketOf(person)}`, 'https://elsewhere.example')).resolves.toBe(403);
  await expect(knock(`ticket=${await ticketOf(person)}`, 'null')).resolves.toBe(403);

  const late = await ticketOf(person);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31_000 });
  await expect(knock(`ticket=${late}`)).resolves.toBe(401);
});

test('a token stands in for a ticket, and is checked like any other', async () => {
  const firm = await aFirm();
  const person = await firm.person();
  const suspended = await firm.person('STAFF', { status: 'SUSPENDED' });
  await expect(knock(`token=${person.token}`)).resolves.toBe('open');
  await expect(knock(`token=${person.token}x`)).resolves.toBe(401);
  await expect(knock(`token=${suspended.token}`)).resolves.toBe(403);
});

test('a frame reaches every window of whom it is for, and nobody else', async () => {
  const [firm, otherFirm] = [await aFirm(), await aFirm()];
  const [asha, ravi, stranger] = [await firm.person(), await firm.person('STAFF'), await otherFirm.person()];
  const desk = await openWindow(asha);
  const laptop = await openWindow(asha);
  const colleague = await openWindow(ravi);
  const elsewhere = await openWindow(stranger);

  publish(firm.id, [asha.id, ravi.id, stranger.id], { type: 'task-updated', data: { taskId: 'for all' } });
  publish(firm.id, audience('test-staff', ({ roleCode }) => roleCode === 'STAFF')(null), {
    type: 'task-updated',
    data: {},
  });
  publish(otherFirm.id, [stranger.id], { type: 'new-message', data: aMessage });

  await elsewhere.hears('new-message');
  await vi.waitFor(() => expect(colleague.frames).toHaveLength(2), PATIENCE);
  expect(desk.frames).toEqual([{ type: 'task-updated', data: { taskId: 'for all' } }]);
  expect(laptop.frames).toEqual(desk.frames);
  expect(elsewhere.frames).toHaveLength(1);
});

test('a window that asks whether we are still there hears so at once, and no other does', async () => {
  const firm = await aFirm();
  const person = await firm.person();
  const [asking, other] = [await openWindow(person), await openWindow(person)];
  asking.socket.send('{"action":"ping"}');
  await vi.waitFor(() => expect(asking.frames).toEqual([{ type: 'pong' }]), PATIENCE);
  publish(firm.id, [person.id], { type: 'task-updated', data: {} });
  await other.hears('task-updated');
  expect(other.frames).toHaveLength(1);
});

const aMessage = { id: 'm', threadId: 't', senderId: 's', body: 'Hello', createdAt: '2027-01-01' };

test('what nobody understands changes nothing; what is too large ends its socket alone', async () => {
  const firm = await aFirm();
  const person = await firm.person();
  const [talker, listener] = [await openWindow(person), await openWindow(person)];
  for (const nonsense of ['no json', '[]', 'null', '{"action":"presence"}', Buffer.from([0xff, 0])])
    talker.socket.send(nonsense);
  publish(firm.id, [person.id], { type: 'task-updated', data: {} });
  await talker.hears('task-updated');

  talker.socket.send('x'.repeat(2_000_000));
  await once(talker.socket, 'close');
  publish(firm.id, [person.id], { type: 'new-message', data: aMessage });
  await expect(listener.hears('new-message')).resolves.toEqual(aMessage);
});

const openWindows = async (person: TestPerson, count: number) => {
  const windows: Awaited<ReturnType<typeof openWindow>>[] = [];
  while (windows.length < count) {
    const together = Math.min(100, count - windows.length);
    windows.push(...(await Promise.all(Array.from({ length: together }, () => openWindow(person)))));
  }
  return windows;
};

const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!;

test(
  'who stops reading is dropped, and the others do not notice',
  async () => {
    const firm = await aFirm();
    const [awake, asleep] = [await firm.person(), await firm.person()];
    const readers = await openWindows(awake, often(1, 4950));
    const sleepers = await openWindows(asleep, often(1, 50));
    const timeToReaders = async () => {
      const start = performance.now();
      publish(firm.id, [awake.id], { type: 'new-message', data: aMessage });
      await vi.waitFor(() => expect(readers.every(({ frames }) => frames.length === 1)).toBe(true), PATIENCE);
      for (const { frames } of readers) frames.length = 0;
      return performance.now() - start;
    };
    const usualTimes: number[] = [];
    for (let count = 0; count < 20; count++) usualTimes.push(await timeToReaders());

    const wasDropped = vi.fn<() => void>();
    for (const { socket } of sleepers) socket.on('close', wasDropped).pause();
    const usualMemory = process.memoryUsage().external;
    let mostMemory = 0;
    const times: number[] = [];
    const body = 'x'.repeat(100_000);
    const endsAt = performance.now() + often(0, 60_000);
    while (times.length < 200 || performance.now() < endsAt) {
      publish(firm.id, [asleep.id], { type: 'new-message', data: { ...aMessage, body } });
      times.push(await timeToReaders());
      mostMemory = Math.max(mostMemory, process.memoryUsage().external - usualMemory);
    }
    for (const { socket } of sleepers) socket.resume();
    await vi.waitFor(() => expect(wasDropped).toHaveBeenCalledTimes(sleepers.length), PATIENCE);
    expect(sleepers.every(({ frames }) => frames.length < 200)).toBe(true);
    expect(mostMemory).toBeLessThan(100_000_000);
    // The time to a single socket says little, and nothing while others keep the machine busy.
    expect(median(times) / median(usualTimes)).toBeLessThan(often(Infinity, 1.2));
  },
  often(patience(120_000), 300_000),
);

const change = <Table extends PgTable>(table: Table, values: PgUpdateSetSource<Table>, condition: SQL) =>
  acrossFirms(tx => tx.update(table).set(values).where(condition));

const openThen = async (changed: (person: TestPerson) => Promise<unknown>) => {
  const firm = await aFirm();
  const person = await firm.person('PARTNER');
  const { socket } = await openWindow(person);
  await changed(person);
  return socket;
};

test('who loses access or a right loses the socket within five seconds', async () => {
  const [unconcerned, ...losers] = await Promise.all([
    openThen(({ id }) => change(members, { phone: '9820011201' }, eq(members.userId, id))),
    openThen(({ id }) => change(members, { status: 'SUSPENDED' }, eq(members.userId, id))),
    openThen(({ id }) => change(members, { revokedPermissions: ['tasks:view.all'] }, eq(members.userId, id))),
    openThen(({ id }) => change(users, { sessionsValidFrom: new Date('2099-01-01') }, eq(users.id, id))),
    openThen(({ firmId }) => change(firms, { access: 'SUSPENDED' }, eq(firms.id, firmId))),
  ]);
  await vi.waitFor(
    () => expect(losers.every(isClosed)).toBe(true),
    often(PATIENCE, { ...PATIENCE, timeout: 5000 }),
  );
  expect(isClosed(unconcerned)).toBe(false);
});

const isClosed = (socket: WebSocket) => socket.readyState === WebSocket.CLOSED;
