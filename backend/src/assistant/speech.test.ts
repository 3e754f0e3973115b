import { CANNOT_HEAR, LONGEST_RECORDING_BYTES } from '@morvela/contract/assistant';
import { expect, test } from 'vitest';
import { aFirm } from '../testing/aFirm.ts';
import { aLanguageModel } from '../testing/aLanguageModel.ts';

const recording = (size = 4) => {
  const form = new FormData();
  form.append('audio', new File([new Uint8Array(size)], 'audio.wav', { type: 'audio/wav' }));
  return form;
};

test('what was said is written down by the provider of the language model', async () => {
  const person = await (await aFirm()).person('STAFF');
  const key = { value: 'ek_short', expires_at: 1, session: { type: 'transcription' } };
  const requests = await aLanguageModel({ body: { text: ' What is due? ' } }, 500, { body: key }, 401);
  const say = (size?: number) => person.post('/chat/attachments/transcribe', recording(size));
  expect(await say()).toMatchObject({ status: 200, data: { text: 'What is due?' } });
  expect(requests[0]?.form?.get('model')).toBe('some-ears');
  expect(requests[0]?.form?.get('file')).toMatchObject({ size: 4 });
  expect(await say()).toMatchObject({ status: 503, message: expect.stringContaining('try again') });
  expect(await say(LONGEST_RECORDING_BYTES + 1)).toMatchObject({ status: 400 });

  const begin = () => person.post('/chat/attachments/transcribe/session');
  expect((await begin()).data).toEqual({ token: 'ek_short' });
  const { session } = requests[2] as unknown as { session: { audio: { input: unknown } } };
  expect(session.audio.input).toMatchObject({
    format: { type: 'audio/pcm', rate: 24_000 },
    transcription: { model: 'some-quick-ears' },
  });
  expect(await begin()).toMatchObject({ status: 502 });
});

test('without a provider nobody is asked to speak', async () => {
  const person = await (await aFirm()).person('STAFF');
  const refusal = { status: 422, code: CANNOT_HEAR, message: expect.stringContaining('type your question') };
  expect(await person.post('/chat/attachments/transcribe', recording())).toMatchObject(refusal);
  expect(await person.post('/chat/attachments/transcribe/session')).toMatchObject(refusal);
});
