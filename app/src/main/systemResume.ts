import { BrowserWindow, powerMonitor } from 'electron';
import { APP_SIGNAL_CHANNELS, type ResumeSignal } from '../shared/hostChannels.ts';
import { tell } from './ipc.ts';

export const notifyWindows = (signal: ResumeSignal) => {
  for (const window of BrowserWindow.getAllWindows()) {
    if (!window.isDestroyed()) tell(window.webContents, APP_SIGNAL_CHANNELS.systemResumed, signal);
  }
};

export const registerSystemResumeEvents = () => {
  let suspendedAt: number | null = null;
  powerMonitor.on('suspend', () => {
    suspendedAt = Date.now();
  });
  powerMonitor.on('resume', () => {
    const sleptMs = suspendedAt === null ? null : Date.now() - suspendedAt;
    suspendedAt = null;
    notifyWindows({ reason: 'resume', sleptMs });
  });
  powerMonitor.on('unlock-screen', () => notifyWindows({ reason: 'unlock' }));
};
