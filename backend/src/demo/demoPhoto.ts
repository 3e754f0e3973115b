import { crc32, deflateSync } from 'node:zlib';

const [WIDTH, HEIGHT] = [360, 480];
const [TABLE, PAPER, INK] = [0x8a, 0xf4, 0x46];

/** A sheet of writing on a table, as somebody takes with a telephone. */
export const demoPhoto = () => {
  const rows = Array.from({ length: HEIGHT }, (_row, y) =>
    // Each row begins with the number of its filter: none.
    Buffer.from([0, ...Array.from({ length: WIDTH }, (_pixel, x) => shadeAt(x, y))]),
  );
  const header = Buffer.alloc(13);
  header.writeUInt32BE(WIDTH, 0);
  header.writeUInt32BE(HEIGHT, 4);
  header.writeUInt8(8, 8);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1A\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ]);
};

const shadeAt = (x: number, y: number) => {
  if (x < 30 || x > WIDTH - 30 || y < 24 || y > HEIGHT - 24) return TABLE;
  const [line, height] = [Math.floor((y - 60) / 22), (y - 60) % 22];
  const isWord = line >= 0 && line < 16 && height < 6 && (x * 7 + line * 31) % 90 > 14;
  return isWord && x > 54 && x < WIDTH - 54 - ((line * 53) % 120) ? INK : PAPER;
};

const chunk = (name: string, content: Buffer) => {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), content]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(content.length);
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
};
