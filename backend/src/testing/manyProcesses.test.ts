import type { SavedChatMessages } from '@morvela/contract/assistant';
import type { Presence } from '@morvela/contract/chat';
import type { TaskDto } from '@morvela/contract/tasks';
import { randomBytes, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { patience } from '../../../scripts/lib/patience.ts';
import { hasRedis } from './aRedis.ts';
import {
  aService,
  keepUploading,
  keepWindow,
  later,
  type Service,
  type SignedIn,
  soon,
} from './manyProcesses.ts';
import { often } from './often.ts';
import { repeatUntil } from './repeatUntil.ts';

let starting: Promise<Service>;
let service: Service;
let anjali: SignedIn;
let meera: SignedIn;

const sendMessage = (from: SignedIn, to: SignedIn, body: string) =>
  from.post('/chat/messages', { recipientId: to.id, recipientType: 'staff', body });

const aNewMessage = (body: string) => ({ type: 'new-message', data: expect.objectContaining({ body }) });

const restartRedis = async (pauseMs: number) => {
  await service.redis.stop();
  await sleep(pauseMs);
  await service.redis.start();
};

const openWindows = async (...people: SignedIn[]) => {
  const windows: Awaited<ReturnType<typeof keepWindow>>[] = [];
  // One after the other, so that each reaches another process.
  for (const person of people) windows.push(await keepWindow(person));
  return windows;
};

// The last of them ends one process.
describe.runIf(hasRedis)('three processes', { shuffle: false }, () => {
  beforeAll(async () => {
    starting = aService();
    service = await starting;
    anjali = await service.signIn('anjali@sharmaiyer.example');
    meera = await service.signIn('meera@sharmaiyer.example');
  });
  // Even if it took too long to start: its processes must not be left behind.
  afterAll(async () => (await starting).stop());

  test('people who are connected to different ones work together', async () => {
    const [hers, colleagues] = (await openWindows(anjali, meera)) as [Window, Window];
    expect(new Set(service.socketsAt).size).toBe(2);

    const task = { title: 'GSTR-1', priority: 'LOW', assignedToUserId: meera.id };
    const { data: created } = await anjali.post<TaskDto>('/tasks', task);
    await sendMessage(anjali, meera, 'Please file it');
    for (const window of [hers, colleagues]) {
      await window.hears({ type: 'task-updated', data: { taskId: created.id } });
      await window.hears(aNewMessage('Please file it'));
    }
    const { unread } = (await meera.get('/notifications')).meta;
    await colleagues.hears({ type: 'notification-created', data: expect.objectContaining({ unread }) });

    const askForMeera = async () => {
      const { data } = await anjali.post<Presence[]>('/chat/presence', { userIds: [meera.id] });
      return data[0]?.status;
    };
    const isMeera = (status: string) =>
      vi.waitFor(async () => {
        const answers = await Promise.all(service.processes.map(askForMeera));
        expect(answers).toEqual([status, status, status]);
      }, soon);
    await isMeera('online');
    colleagues.send({ action: 'presence', data: { state: 'away' } });
    await isMeera('away');
    colleagues.close();
    await isMeera('offline');
    hers.close();
  });

  test('one with another secret does not start', async () => {
    const start = service.start({ MORVELA_SECRET: randomBytes(32).toString('base64') });
    await expect(start).rejects.toThrow('This database was used with another secret.');
  });

  test('while Redis is away work goes on, and afterwards windows catch up', async () => {
    const windows = await openWindows(anjali, meera);
    await repeatUntil(restartRedis(often(3000, 10_000)), async () => {
      const start = performance.now();
      expect(await sendMessage(anjali, meera, 'While Redis is away')).toMatchObject({ status: 200 });
      expect(performance.now() - start).toBeLessThan(soon.timeout);
    });
    // They catch up once more for a process that found Redis late, and miss what is said in that moment.
    const hearAgain = async () => {
      await sendMessage(anjali, meera, 'Redis is back');
      await sleep(100);
      for (const { openings, frames } of windows) {
        expect(openings).toBeGreaterThan(1);
        expect(frames).toContainEqual(aNewMessage('Redis is back'));
      }
    };
    await vi.waitFor(hearAgain, { ...later, interval: 1000 });
    for (const window of windows) window.close();
  });

  test('one that stops is left by everybody first', async () => {
    const windows = await openWindows(anjali, anjali, anjali);
    const [{ child }] = service.processes.splice(1, 1) as [Service['processes'][number]];
    const ended = once(child, 'exit');
    child.kill('SIGTERM');
    const statuses = new Set<number>();
    await repeatUntil(ended, async () => statuses.add((await anjali.get('/tasks?limit=1')).status));
    expect([...statuses]).toEqual([200]);
    expect(await ended).toEqual([0, null]);
    const countOpenings = () => windows.reduce((sum, { openings }) => sum + openings, 0);
    await vi.waitFor(() => expect(countOpenings()).toBeGreaterThan(3), later);
    for (const window of windows) window.close();
    service.processes.push(await service.start());
  });

  test(
    'one that is killed takes nothing along, and others finish what it had begun',
    async () => {
      await anjali.post('/slow-job');
      const findSteps = async () => {
        const { data } = await anjali.get<TaskDto[]>('/tasks?search=Step&limit=100');
        return data.map(({ title }) => {
          const [step, pid] = title.split(' by ');
          return { step, pid: Number(pid) };
        });
      };
      await vi.waitFor(async () => expect(await findSteps()).not.toEqual([]), later);
      const [firstStep] = await findSteps();
      const victim = service.processes.find(({ child }) => child.pid === firstStep?.pid)!;

      const windows = await openWindows(anjali, anjali, anjali);
      const atVictim = windows[service.socketsAt.slice(-3).indexOf(victim.address)]!;
      const uploading = keepUploading(meera);
      const waitForUploads = (count: number) =>
        vi.waitFor(() => expect(uploading.confirmed.length).toBeGreaterThan(count), later);
      await waitForUploads(5);
      const chat = {
        chat_id: randomUUID(),
        messages: [{ role: 'user', content: 'Which tasks are overdue?' }],
      };
      atVictim.send({ action: 'ai-chat', data: chat });
      await atVictim.hears({ type: 'ai-chat-status' });

      victim.child.kill('SIGKILL');
      // Whose job it was counts as dead after half a minute of silence. Only a long run waits for that.
      await service.database.query(
        `update jobs.job set heartbeat_on = heartbeat_on - interval '${often(30, 0)} seconds' where state = 'active'`,
      );
      await waitForUploads(uploading.confirmed.length + 5);
      await uploading.stop();
      for (const { id, text } of uploading.confirmed) {
        const { data } = await meera.get<{ url: string }>(`/assets/${id}/read-url`);
        expect(await (await fetch(data.url)).text()).toBe(text);
      }

      await vi.waitFor(() => expect(atVictim.openings).toBeGreaterThan(1), later);
      await sendMessage(meera, anjali, 'Are you there?');
      for (const window of windows) await window.hears(aNewMessage('Are you there?'));

      const answers = async () => {
        const answer = await anjali.get(`/agentic/chat/${chat.chat_id}/messages`);
        const { messages } = answer as unknown as SavedChatMessages;
        return messages.filter(({ role }) => role === 'assistant').map(({ content }) => content);
      };
      await vi.waitFor(async () => expect(await answers()).toHaveLength(1), later);
      // Now and then it was complete just before.
      expect(await answers()).toEqual([expect.stringMatching(/Please ask again|overdue/)]);
      atVictim.send({ action: 'ai-chat', data: chat });
      await vi.waitFor(async () => expect(await answers()).toHaveLength(2), later);

      await vi.waitFor(async () => expect(await findSteps()).toHaveLength(30), {
        timeout: patience(120_000),
        interval: 500,
      });
      const steps = await findSteps();
      expect(new Set(steps.map(({ step }) => step)).size).toBe(30);
      expect(new Set(steps.map(({ pid }) => pid)).size).toBe(2);
      for (const window of windows) window.close();
    },
    patience(240_000),
  );
});

type Window = Awaited<ReturnType<typeof keepWindow>>;
