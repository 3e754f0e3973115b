import type { RealtimeFrame } from '@morvela/contract/realtime';
import { once } from 'node:events';
import { expect, vi } from 'vitest';
import { WebSocket } from 'ws';
import { patience } from '../../../scripts/lib/patience.ts';
import type { TestPerson } from './aFirm.ts';
import { testBackend } from './testBackend.ts';

export const PATIENCE = { timeout: patience(30_000), interval: 5 };

/** One window of a person, as far as the backend can tell: a socket that keeps what it hears. */
export const openWindow = async (person: TestPerson, state: 'active' | 'away' = 'active') => {
  const { data } = await person.post<{ ticket: string }>('/ws/ticket');
  const socket = await connectTo(`ticket=${data.ticket}&state=${state}`);
  const frames: RealtimeFrame[] = [];
  socket.on('message', text => frames.push(read(text as Buffer)));
  await once(socket, 'open');
  return {
    socket,
    frames,
    /** Waits for the first frame of a type, and answers its data. */
    hears: async <Type extends RealtimeFrame['type']>(type: Type) => {
      const heard = await vi.waitFor(() => {
        const frame = frames.find(one => one.type === type);
        expect(frame, `no ${type} came`).toBeDefined();
        return frame;
      }, PATIENCE);
      return heard?.data as Extract<RealtimeFrame, { type: Type }>['data'];
    },
  };
};

const read = (text: Buffer) => JSON.parse(String(text)) as RealtimeFrame;

export const connectTo = async (query: string, origin?: string) => {
  const { address } = await testBackend();
  return new WebSocket(`${address.replace('http', 'ws')}/ws?${query}`, { origin });
};
