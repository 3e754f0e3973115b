import { once } from 'node:events';
import { createWriteStream, mkdirSync } from 'node:fs';
import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { HUDDLE_AUDIO_DAYS } from '@morvela/contract/huddles';
import { defineTimedWork } from '../jobs/jobs.ts';
import { settings } from '../settings.ts';
import { SAMPLES_PER_MS, samplesOf, SILENT_PACKET, writeOpusFile } from './opusFile.ts';

/** A gap that is longer than this was silence, and not the unrest of a line. */
const UNREST_MS = 200;
/** Nobody says more than time passes, but clocks differ and a line brings late what it held back. */
const MOST_AHEAD_MS = 10_000;
const SEQUENCE_NUMBERS = 1 << 16;

type Packet = { payload: Buffer; header: { sequenceNumber: number } };
type Tape = { record: (payload: Buffer) => void; end: () => Promise<void> };

/** Of running calls, by the call and then by who speaks. */
const tapes = new Map<string, Map<string, Tape>>();

const allTapes = () => join(settings.dataFolder, 'recordings');
const folderOf = (huddleId: string) => join(allTapes(), huddleId);

const startTape = (huddleId: string, userId: string): Tape => {
  const startedAt = Date.now();
  mkdirSync(folderOf(huddleId), { recursive: true, mode: 0o700 });
  const path = join(folderOf(huddleId), `${startedAt}_${userId}.ogg`);
  const stream = createWriteStream(path, { mode: 0o600 });
  stream.on('error', error => console.error('A huddle is not recorded any more:', error));
  const file = writeOpusFile(page => stream.writable && stream.write(page));
  return {
    record: payload => {
      const due = (Date.now() - startedAt) * SAMPLES_PER_MS;
      if (file.samples() - due > MOST_AHEAD_MS * SAMPLES_PER_MS) return;
      // Nothing comes from a closed microphone, and what is said later must not move forward.
      if (due - file.samples() > UNREST_MS * SAMPLES_PER_MS)
        while (file.samples() < due) file.add(SILENT_PACKET);
      file.add(payload);
    },
    end: async () => {
      file.end();
      stream.end();
      if (!stream.closed) await once(stream, 'close');
    },
  };
};

/** Listens to one microphone. The tape begins with its first sound, and goes on when the person comes back. */
export const recordTo = (huddleId: string, userId: string, onStarted: () => void) => {
  let latest: number | undefined;
  const record = (payload: Buffer) => {
    const ofCall = tapes.get(huddleId) ?? new Map<string, Tape>();
    tapes.set(huddleId, ofCall);
    const tape = ofCall.get(userId) ?? startTape(huddleId, userId);
    if (ofCall.size === 0) onStarted();
    ofCall.set(userId, tape);
    tape.record(payload);
  };
  let isBroken = false;
  return ({ payload, header: { sequenceNumber } }: Packet) => {
    const steps = (sequenceNumber - (latest ?? sequenceNumber - 1) + SEQUENCE_NUMBERS) % SEQUENCE_NUMBERS;
    // One that comes late, or twice, has no place any more.
    if (
      isBroken ||
      payload.length === 0 ||
      samplesOf(payload) === 0 ||
      steps === 0 ||
      steps > SEQUENCE_NUMBERS / 2
    )
      return;
    latest = sequenceNumber;
    try {
      record(payload);
    } catch (error) {
      // The call goes on.
      isBroken = true;
      console.error('A huddle is not recorded:', error);
    }
  };
};

/** The call is over: its tapes, also those from before a restart. */
export const endTapes = async (huddleId: string) => {
  const running = [...(tapes.get(huddleId)?.values() ?? [])];
  tapes.delete(huddleId);
  await Promise.all(running.map(tape => tape.end()));
  const names = await readdir(folderOf(huddleId)).catch((): string[] => []);
  return names.toSorted().map(name => {
    const [startedAt = '', userId = ''] = name.replace('.ogg', '').split('_');
    return { path: join(folderOf(huddleId), name), startedAt: new Date(Number(startedAt)), userId };
  });
};

export const forgetTapes = (huddleId: string) => rm(folderOf(huddleId), { recursive: true, force: true });

/** Those that could not be saved are kept for no longer than the others. */
export const forgetOldTapes = defineTimedWork('forget-tapes', '30 3 * * *', async () => {
  const latest = Date.now() - HUDDLE_AUDIO_DAYS * 24 * 3_600_000;
  for (const huddleId of await readdir(allTapes()).catch((): string[] => []))
    if ((await stat(folderOf(huddleId))).mtimeMs < latest) await forgetTapes(huddleId);
});
