import type { ExtractedText } from '@morvela/contract/assistant';
import type { ApiEnvelope } from '@morvela/contract/envelope';
import { baseApi, dataOf } from '../requests/baseApi.ts';
import { uploadViaPresign } from './uploadViaPresign.ts';

export const chatAttachmentsApi = baseApi.injectEndpoints({
  endpoints: build => ({
    /** Uploads a file for the assistant and answers what it says. */
    extractChatAttachment: build.mutation<ExtractedText, File>({
      queryFn: async (file, _api, _options, request) => {
        const answer = await uploadViaPresign(file, 'chat', { request });
        return answer.error
          ? { error: answer.error }
          : { data: dataOf(answer.data as ApiEnvelope<ExtractedText>) };
      },
    }),
  }),
});

export const { useExtractChatAttachmentMutation } = chatAttachmentsApi;
