import { app } from 'electron';

export const HIDDEN_ARG = '--hidden';

export const shouldStartHidden = (platform: NodeJS.Platform, args: string[], wasOpenedAtLogin: boolean) =>
  args.includes(HIDDEN_ARG) || (platform === 'darwin' && wasOpenedAtLogin);

export const launchedHidden = () => {
  const wasOpenedAtLogin = process.platform === 'darwin' && app.getLoginItemSettings().wasOpenedAtLogin;
  return shouldStartHidden(process.platform, process.argv, wasOpenedAtLogin);
};
