import { ANSWER_TIMEOUT_MS } from '../requests/timeouts.ts';
import { needNewPage, nextTry } from './lineForCode.ts';

type ImportCode = <Code>(load: () => Promise<Code>, files: string[], importer: string) => Promise<Code>;

let isPageDrawn = false;

/** From now on there is time to fetch code before it is imported. */
export const startFetchingFirst = () => {
  isPageDrawn = true;
};

const fetched = new Map<string, Promise<void>>();

const fetchFile = async (url: string) => {
  const next = nextTry();
  try {
    const signal = AbortSignal.any([AbortSignal.timeout(ANSWER_TIMEOUT_MS), next]);
    const answer = await fetch(url, { signal });
    if (answer.status === 404) needNewPage();
    if (!answer.ok) throw new Error(`${url} was answered with ${answer.status}`);
    await answer.arrayBuffer();
  } catch (error) {
    if (!next.aborted) {
      fetched.delete(url);
      throw error;
    }
    // Whoever waits for it need not know that the last line was dead.
    await fetchFile(url);
  }
};

const fetchOnce = (url: string) => {
  const file = fetched.get(url) ?? fetchFile(url);
  fetched.set(url, file);
  return file;
};

/**
 * What an `import()` could not fetch, a browser refuses for as long as the page lives. So the files come first: they can
 * be asked for again, and the import finds them in the browser's cache. Only what the first screen needs comes at once.
 */
export const fetchingFirst =
  (importCode: ImportCode): ImportCode =>
  async (load, files, importer) => {
    if (isPageDrawn) await Promise.all(files.map(file => fetchOnce(new URL(file, importer).href)));
    return importCode(load, files, importer).catch((error: unknown) => {
      needNewPage();
      throw error;
    });
  };
