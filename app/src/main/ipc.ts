import { ipcMain, type IpcMainEvent, type IpcMainInvokeEvent, type WebContents } from 'electron';
import type { HostEvents, HostRequests, PageMessages } from '../shared/hostChannels.ts';
import { isOwnAddress } from './appOrigin.ts';

/** What a page sends may be anything, so a handler has to check it before it can use it. */
type Unchecked<Values extends unknown[]> = { [Index in keyof Values]: unknown };

const isFromOwnPage = (event: IpcMainEvent | IpcMainInvokeEvent) => isOwnAddress(event.senderFrame?.url);

/** Answers a channel's requests, from the application's own pages alone. */
export const answer = <Channel extends keyof HostRequests>(
  channel: Channel,
  handler: (
    page: WebContents,
    ...args: Unchecked<Parameters<HostRequests[Channel]>>
  ) => ReturnType<HostRequests[Channel]> | Promise<ReturnType<HostRequests[Channel]>>,
) =>
  ipcMain.handle(channel, (event, ...args) => {
    if (!isFromOwnPage(event)) throw new Error('Only the pages of the application may ask this');
    return handler(event.sender, ...(args as Unchecked<Parameters<HostRequests[Channel]>>));
  });

/** Takes a channel's messages from the application's own pages, until the function it returns is called. */
export const listen = <Channel extends keyof PageMessages>(
  channel: Channel,
  handler: (page: WebContents, ...args: Unchecked<Parameters<PageMessages[Channel]>>) => void,
) => {
  const listener = (event: IpcMainEvent, ...args: unknown[]) => {
    if (isFromOwnPage(event))
      handler(event.sender, ...(args as Unchecked<Parameters<PageMessages[Channel]>>));
  };
  ipcMain.on(channel, listener);
  return () => ipcMain.off(channel, listener);
};

export const tell = <Channel extends keyof HostEvents>(
  page: WebContents,
  channel: Channel,
  value: HostEvents[Channel],
) => page.send(channel, value);
