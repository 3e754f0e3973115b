import { screenSettings } from '../src/shared/buildSettings.ts';
import type { SentRequest } from '../src/renderer/src/testing/fakeBackend.ts';

/** The upload of a file with this name never ends. */
export const ENDLESS_FILE = 'endless.pdf';

export const uploadAnswers = {
  'POST /assets/uploads/presign': ({ body }: SentRequest) => {
    const { fileName } = body as { fileName: string };
    if (fileName === ENDLESS_FILE) return new Promise(() => undefined);
    return { uploadId: '1', uploadUrl: `${screenSettings.backendUrl}/storage` };
  },
  'PUT /storage': null,
  'POST /assets/uploads/1/confirm': { id: '1', key: 'firm/deed', fileName: 'partnership deed 2025.pdf' },
};
