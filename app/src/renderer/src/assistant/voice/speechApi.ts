import type { Transcript } from '@morvela/contract/assistant';
import { baseApi, dataOf } from '../../requests/baseApi.ts';

const TRANSCRIPT_TIMEOUT_MS = 12_000;
const KEY_TIMEOUT_MS = 6000;

const formOf = (recording: Blob) => {
  const form = new FormData();
  form.append('audio', recording, 'audio.wav');
  return form;
};

export const speechApi = baseApi.injectEndpoints({
  endpoints: build => ({
    transcribeRecording: build.mutation<Transcript, Blob>({
      query: recording => ({
        url: '/chat/attachments/transcribe',
        method: 'POST',
        body: formOf(recording),
        timeout: TRANSCRIPT_TIMEOUT_MS,
      }),
      transformResponse: dataOf<Transcript>,
    }),
    startLiveTranscription: build.mutation<{ token: string }, void>({
      query: () => ({
        url: '/chat/attachments/transcribe/session',
        method: 'POST',
        timeout: KEY_TIMEOUT_MS,
      }),
      transformResponse: dataOf<{ token: string }>,
    }),
  }),
});
