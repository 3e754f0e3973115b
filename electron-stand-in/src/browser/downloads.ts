import { closePage, nextDownload, openHiddenPage } from './browser.ts';

/** Has the browser download what stands at an address, even if it could show it. */
export const download = async (address: string) => {
  const page = await openHiddenPage();
  const { session } = page;
  session.on('Fetch.requestPaused', ({ requestId, responseStatusCode, responseHeaders = [] }) => {
    const changes = responseStatusCode && {
      responseCode: responseStatusCode,
      responseHeaders: asAttachment(responseHeaders),
    };
    session.send('Fetch.continueResponse', { requestId, ...changes }).catch(() => {});
  });
  await session.send('Fetch.enable', { patterns: [{ requestStage: 'Response' }] });
  const saved = nextDownload(page);
  const { isDownload } = await session.send('Page.navigate', { url: address });
  if (isDownload) await saved;
  await closePage(page);
};

type Header = { name: string; value: string };

const asAttachment = (headers: Header[]) => {
  const isDisposition = ({ name }: Header) => name.toLowerCase() === 'content-disposition';
  const value = headers.find(isDisposition)?.value.replace(/^\s*inline/i, 'attachment') ?? 'attachment';
  return [...headers.filter(header => !isDisposition(header)), { name: 'content-disposition', value }];
};

/** Asks for a place with the browser's own dialog, by downloading an empty file to it. */
const askForPlace = (name: string) => {
  const link = document.createElement('a');
  link.href = 'data:application/octet-stream,';
  link.download = name;
  link.click();
};

export const dialog = {
  showErrorBox: (title: string, content: string) => console.error(`${title}: ${content}`),
  showSaveDialog: async (_window: object, { defaultPath = '' }: { defaultPath?: string }) => {
    const page = await openHiddenPage();
    const saved = nextDownload(page);
    await page.session.send('Runtime.evaluate', {
      expression: `(${askForPlace.toString()})(${JSON.stringify(defaultPath)})`,
      userGesture: true,
    });
    const filePath = await saved;
    void closePage(page);
    return { canceled: filePath === null, filePath: filePath ?? '' };
  },
};
