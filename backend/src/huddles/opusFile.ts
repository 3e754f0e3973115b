import { randomInt } from 'node:crypto';

/** Files of Opus sound in Ogg pages, as every browser plays them. Times are counted in samples. */

export const SAMPLES_PER_MS = 48;

/** 20 milliseconds in which nothing is heard. */
export const SILENT_PACKET = Buffer.from([0xf8, 0xff, 0xfe]);

const PACKETS_PER_PAGE = 50;
const FIRST_PAGE = 2;
const LAST_PAGE = 4;
const PAGE_HEADER_BYTES = 27;
const LARGEST_SEGMENT = 255;

/** How long a packet sounds, which its first bytes tell. */
export const samplesOf = (packet: Uint8Array) => {
  const [first = 0, second = 0] = packet;
  const kind = first >> 3;
  const code = first & 3;
  const frames = code === 0 ? 1 : code === 3 ? second & 63 : 2;
  return frameMs(kind) * frames * SAMPLES_PER_MS;
};

const frameMs = (kind: number) => {
  if (kind < 12) return [10, 20, 40, 60][kind % 4]!;
  return kind < 16 ? [10, 20][kind % 2]! : [2.5, 5, 10, 20][kind % 4]!;
};

const CHECKSUMS = Uint32Array.from({ length: 256 }, (_, byte) => {
  let sum = byte << 24;
  for (let bit = 0; bit < 8; bit++) sum = (sum << 1) ^ (sum < 0 ? 0x04c11db7 : 0);
  return sum;
});

const checksumOf = (bytes: Uint8Array) => {
  let sum = 0;
  for (const byte of bytes) sum = ((sum << 8) ^ CHECKSUMS[((sum >>> 24) ^ byte) & 255]!) >>> 0;
  return sum;
};

type Page = { serial: number; index: number; flags: number; position: number; packets: Uint8Array[] };

const toPage = ({ serial, index, flags, position, packets }: Page) => {
  const sizes = packets.flatMap(({ length }) => [
    ...Array<number>(Math.floor(length / LARGEST_SEGMENT)).fill(LARGEST_SEGMENT),
    length % LARGEST_SEGMENT,
  ]);
  const header = Buffer.alloc(PAGE_HEADER_BYTES);
  header.write('OggS');
  header.writeUInt8(flags, 5);
  header.writeBigInt64LE(BigInt(position), 6);
  header.writeUInt32LE(serial, 14);
  header.writeUInt32LE(index, 18);
  header.writeUInt8(sizes.length, 26);
  const page = Buffer.concat([header, Uint8Array.from(sizes), ...packets]);
  page.writeUInt32LE(checksumOf(page), 22);
  return page;
};

const HEAD = Buffer.from('OpusHead\x01\x01\0\0\x80\xbb\0\0\0\0\0', 'latin1');
const TAGS = Buffer.from('OpusTags\x07\0\0\0Morvela\0\0\0\0', 'latin1');

/** Hands over the file page by page while its packets come. */
export const writeOpusFile = (write: (page: Buffer) => void) => {
  const serial = randomInt(2 ** 32);
  let [index, position] = [0, 0];
  let packets: Uint8Array[] = [];
  const add = (flags: number, held: Uint8Array[]) =>
    write(toPage({ serial, index: index++, flags, position, packets: held }));
  add(FIRST_PAGE, [HEAD]);
  add(0, [TAGS]);
  return {
    /** How much sound there is by now. */
    samples: () => position,
    add: (packet: Uint8Array) => {
      packets.push(packet);
      position += samplesOf(packet);
      if (packets.length < PACKETS_PER_PAGE) return;
      add(0, packets);
      packets = [];
    },
    end: () => add(LAST_PAGE, packets),
  };
};

/** The packets of a file that `writeOpusFile` made; of one that broke off, those that are there. */
export const readOpusPackets = (file: Buffer) => {
  const packets: Buffer[] = [];
  for (let at = 0; at + PAGE_HEADER_BYTES <= file.length;) {
    const sizes = file.subarray(at + PAGE_HEADER_BYTES, at + PAGE_HEADER_BYTES + (file[at + 26] ?? 0));
    at += PAGE_HEADER_BYTES + sizes.length;
    let start = at;
    for (const size of sizes) {
      at += size;
      if (size === LARGEST_SEGMENT) continue;
      if (at <= file.length) packets.push(file.subarray(start, at));
      start = at;
    }
  }
  return packets.slice(2);
};

/** A part of the sound as a file of its own. */
export const cutOpus = (packets: readonly Uint8Array[], fromMs: number, toMs: number) => {
  const pages: Buffer[] = [];
  const file = writeOpusFile(page => pages.push(page));
  let at = 0;
  for (const packet of packets) {
    if (at >= fromMs * SAMPLES_PER_MS && at < toMs * SAMPLES_PER_MS) file.add(packet);
    at += samplesOf(packet);
  }
  file.end();
  return new Uint8Array(Buffer.concat(pages));
};
