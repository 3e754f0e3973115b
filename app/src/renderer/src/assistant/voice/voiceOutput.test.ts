import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { stripMarkdown } from './spokenText.ts';
import { createVoiceOutput, type VoiceOutputState } from './voiceOutput.ts';

class FakeUtterance extends EventTarget {
  voice?: SpeechSynthesisVoice;
  readonly text: string;
  constructor(text: string) {
    super();
    this.text = text;
  }
  tell(type: string, details = {}) {
    this.dispatchEvent(Object.assign(new Event(type), details));
  }
}

const heera = { name: 'Microsoft Heera - English (India)', lang: 'en-IN', localService: true };
let spoken: FakeUtterance[];
let state: VoiceOutputState;
let output: ReturnType<typeof createVoiceOutput>;

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  spoken = [];
  const engine = Object.assign(new EventTarget(), {
    getVoices: () => [{ name: 'Veena', lang: 'en-IN', localService: false }, heera],
    speak: (utterance: FakeUtterance) => spoken.push(utterance),
    cancel: () => {},
  });
  vi.stubGlobal('speechSynthesis', engine);
  vi.stubGlobal('SpeechSynthesisUtterance', FakeUtterance);
  output = createVoiceOutput(latest => {
    state = latest;
  });
  output.start();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const speakAll = () => {
  for (const utterance of spoken) {
    utterance.tell('start');
    utterance.tell('end');
  }
};

test('an answer is read while it comes, sentence by sentence, with a voice of this machine', () => {
  output.queueText('The tax is ₹2.50. Is');
  expect(spoken.map(({ text }) => text)).toEqual(['The tax is ₹2.50.']);
  expect(spoken[0]?.voice).toBe(heera);
  output.queueText(' it **due** today?');
  output.flushBuffer();
  speakAll();
  expect(spoken.map(({ text }) => text)).toEqual(['The tax is ₹2.50.', 'Is it due today?']);
  expect(state).toEqual({ state: 'idle', error: null });
});

test('a voice that stays silent is replaced once, and then the failure is told', () => {
  output.queueText('First. Second. ');
  vi.advanceTimersByTime(4000);
  expect(spoken.map(({ text, voice }) => [text, voice])).toEqual([
    ['First.', heera],
    ['First.', undefined],
  ]);
  vi.advanceTimersByTime(4000);
  expect(state.error).toMatch(/didn’t start/);
  output.queueText('Third. ');
  expect(spoken).toHaveLength(2);

  output.playText('Again.');
  spoken[2]?.tell('error', { error: 'not-allowed' });
  expect(state.error).toMatch(/blocked/);
  output.playText('| a | b |');
  expect(state.error).toMatch(/no readable text/);
});

test('what is read out has no marks of its writing', () => {
  const answer =
    '## Due\n\n1. **GSTR-1** by _11 May_\n- see [the portal](https://gst.gov.in)\n| a | b |\n`x`';
  expect(stripMarkdown(answer)).toBe('Due\n\nGSTR-1 by 11 May\nsee the portal\nx');
});
