const CHIME_HZ = [988, 1319];
const NOTE_S = 0.12;
const MIN_GAP_MS = 1500;
const SILENCE = 0.0001;

let context: AudioContext | undefined;
let lastChime = -Infinity;

const playNote = (audio: AudioContext, hertz: number, at: number) => {
  const [note, volume] = [audio.createOscillator(), audio.createGain()];
  note.frequency.value = hertz;
  volume.gain.setValueAtTime(SILENCE, at);
  volume.gain.exponentialRampToValueAtTime(0.12, at + 0.015);
  volume.gain.exponentialRampToValueAtTime(SILENCE, at + NOTE_S);
  note.connect(volume).connect(audio.destination);
  note.start(at);
  note.stop(at + NOTE_S + 0.02);
};

/** Two soft notes, once for several alerts in a moment. */
export const playAlertChime = (now = Date.now()) => {
  if (now - lastChime < MIN_GAP_MS) return;
  lastChime = now;
  try {
    const audio = (context ??= new AudioContext());
    void audio.resume().catch(() => {});
    CHIME_HZ.forEach((hertz, index) => playNote(audio, hertz, audio.currentTime + index * NOTE_S));
  } catch {
    // A computer without sound shows the alert all the same.
  }
};
