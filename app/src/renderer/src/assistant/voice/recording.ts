/** Signed 16-bit samples of one channel, little-endian: a tenth of a second, or less at the end. */
export type PcmBatch = ArrayBuffer;

export type VoiceRecording = {
  /** A WAV file, unless nothing was heard. */
  blob: Blob | null;
  durationMs: number;
  /** Of its loudest batch, from 0 to 100. */
  maxLevel: number;
};

export const SAMPLE_RATE = 24_000;
export const EMPTY_RECORDING: VoiceRecording = { blob: null, durationMs: 0, maxLevel: 0 };

const BYTES_PER_SAMPLE = 2;
const HEADER_BYTES = 44;

/** How loud a batch is, from 0 to 100. Ordinary speech comes to about 50. */
export const levelOf = (batch: PcmBatch) => {
  const samples = new Int16Array(batch);
  const squares = samples.reduce((sum, sample) => sum + (sample / 0x8000) ** 2, 0);
  return Math.min(100, Math.round(Math.sqrt(squares / samples.length) * 500));
};

export const snapshot = (batches: PcmBatch[], maxLevel: number): VoiceRecording => {
  const bytes = batches.reduce((sum, { byteLength }) => sum + byteLength, 0);
  if (bytes === 0) return EMPTY_RECORDING;
  return {
    blob: new Blob([wavHeader(bytes), ...batches], { type: 'audio/wav' }),
    durationMs: (bytes / BYTES_PER_SAMPLE / SAMPLE_RATE) * 1000,
    maxLevel,
  };
};

const wavHeader = (bytes: number) => {
  const header = new DataView(new ArrayBuffer(HEADER_BYTES));
  const writeName = (at: number, name: string) =>
    new TextEncoder().encode(name).forEach((letter, index) => header.setUint8(at + index, letter));
  const writeNumber = (at: number, value: number) => header.setUint32(at, value, true);
  const writeShort = (at: number, value: number) => header.setUint16(at, value, true);
  writeName(0, 'RIFF');
  writeNumber(4, HEADER_BYTES - 8 + bytes);
  writeName(8, 'WAVEfmt ');
  writeNumber(16, 16);
  writeShort(20, 1);
  writeShort(22, 1);
  writeNumber(24, SAMPLE_RATE);
  writeNumber(28, SAMPLE_RATE * BYTES_PER_SAMPLE);
  writeShort(32, BYTES_PER_SAMPLE);
  writeShort(34, BYTES_PER_SAMPLE * 8);
  writeName(36, 'data');
  writeNumber(40, bytes);
  return header;
};
