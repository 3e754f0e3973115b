import { stat } from 'node:fs/promises';
import { join, sep } from 'node:path';
import { pathToFileURL } from 'node:url';
import { net, protocol } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import { APP_SCHEME } from './appOrigin.ts';
import { screensFolder } from './paths.ts';

/** The file that an address stands for: one inside the folder, else the folder's index page. */
export const screensFile = async (address: string, folder: string) => {
  const file = join(folder, decodeURIComponent(new URL(address).pathname));
  const isServed = file.startsWith(folder + sep) && (await isFile(file));
  return isServed ? file : join(folder, 'index.html');
};

const isFile = (path: string) =>
  stat(path).then(
    entry => entry.isFile(),
    () => false,
  );

export const registerRendererProtocol = () => {
  protocol.handle(APP_SCHEME, async ({ url }) => {
    const file = await net.fetch(pathToFileURL(await screensFile(url, screensFolder)).href);
    const headers = new Headers(file.headers);
    headers.set('content-security-policy', hostSettings.contentPolicy);
    headers.set('x-content-type-options', 'nosniff');
    return new Response(file.body, { status: file.status, headers });
  });
};
