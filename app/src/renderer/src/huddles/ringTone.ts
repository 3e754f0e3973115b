const RING_INTERVAL_MS = 2200;
const TONES_HZ = [880, 660];
const TONE_SECONDS = 0.22;
const SECOND_PAIR_SECONDS = 0.5;
const QUIETEST = 0.0001;
const LOUDEST = 0.18;

let context: AudioContext | undefined;
let timer: ReturnType<typeof setInterval> | undefined;

const beep = (output: AudioContext, frequency: number, startAt: number) => {
  const tone = output.createOscillator();
  const volume = output.createGain();
  tone.frequency.value = frequency;
  volume.gain.setValueAtTime(QUIETEST, startAt);
  volume.gain.exponentialRampToValueAtTime(LOUDEST, startAt + 0.02);
  volume.gain.exponentialRampToValueAtTime(QUIETEST, startAt + TONE_SECONDS);
  tone.connect(volume).connect(output.destination);
  tone.start(startAt);
  tone.stop(startAt + TONE_SECONDS + 0.02);
};

const ringOnce = (output: AudioContext) => {
  for (const pair of [0, SECOND_PAIR_SECONDS])
    TONES_HZ.forEach((frequency, index) =>
      beep(output, frequency, output.currentTime + pair + index * TONE_SECONDS),
    );
};

export const startRinging = () => {
  if (timer) return;
  const output = (context ??= new AudioContext());
  void output.resume();
  ringOnce(output);
  timer = setInterval(() => ringOnce(output), RING_INTERVAL_MS);
};

export const stopRinging = () => {
  clearInterval(timer);
  timer = undefined;
};
