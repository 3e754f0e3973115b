import type { ExtractedText } from '@morvela/contract/assistant';
import { isWithinUploadLimit } from '../../assets/uploadViaPresign.ts';
import { ANSWER_TIMEOUT_MS } from '../../requests/timeouts.ts';
import { truncate } from './briefText.ts';

const MAX_EXCERPT_CHARS = 1200;

/** The beginning of what a stored file says; nothing when it can't be read, for whatever reason. */
export const readAttachment = async (
  url: string,
  name: string,
  extract: (file: File) => Promise<ExtractedText>,
): Promise<string | undefined> => {
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(ANSWER_TIMEOUT_MS) });
    // Nobody reads a file that is too large for `extract`: its bytes would cross the network for nothing.
    const size = Number(response.headers.get('content-length'));
    if (!response.ok || !isWithinUploadLimit({ size }, 'chat')) {
      await response.body?.cancel();
      return undefined;
    }
    const content = await response.blob();
    const { text } = await extract(new File([content], name, { type: content.type }));
    return truncate(text.trim(), MAX_EXCERPT_CHARS) || undefined;
  } catch {
    return undefined;
  }
};
