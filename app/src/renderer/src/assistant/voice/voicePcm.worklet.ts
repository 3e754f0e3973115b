// Runs beside the page, on the thread that makes sound. The types of that place are not those of a page.
declare const sampleRate: number;
declare const registerProcessor: (name: string, processor: new () => AudioWorkletProcessor) => void;
declare class AudioWorkletProcessor {
  readonly port: MessagePort;
}

const BYTES_PER_SAMPLE = 2;

/** Turns the microphone's sound into batches of a tenth of a second, and posts null behind the last one. */
class VoicePcmProcessor extends AudioWorkletProcessor {
  #batch = this.#emptyBatch();
  #length = 0;
  #isFinished = false;

  constructor() {
    super();
    // Whatever the page says means that it is over.
    this.port.addEventListener('message', () => {
      this.#isFinished = true;
      this.#publish();
      this.port.postMessage(null, []);
    });
    this.port.start();
  }

  process([input]: Float32Array[][]) {
    for (const sample of (!this.#isFinished && input?.[0]) || []) {
      const clipped = Math.max(-1, Math.min(1, sample));
      this.#batch.setInt16(this.#length * BYTES_PER_SAMPLE, clipped * (clipped < 0 ? 0x8000 : 0x7fff), true);
      this.#length += 1;
      if (this.#length * BYTES_PER_SAMPLE === this.#batch.byteLength) this.#publish();
    }
    return !this.#isFinished;
  }

  #emptyBatch() {
    return new DataView(new ArrayBuffer(Math.round(sampleRate / 10) * BYTES_PER_SAMPLE));
  }

  #publish() {
    if (this.#length === 0) return;
    const { buffer, byteLength } = this.#batch;
    const filled = this.#length * BYTES_PER_SAMPLE;
    const batch = filled === byteLength ? buffer : buffer.slice(0, filled);
    this.port.postMessage(batch, [batch]);
    this.#batch = this.#emptyBatch();
    this.#length = 0;
  }
}

registerProcessor('kiru-voice-pcm', VoicePcmProcessor);
