import type { Session } from 'electron';
import { hostSettings } from '../shared/buildSettings.ts';
import { isOwnAddress } from './appOrigin.ts';

const ALLOWED_PERMISSIONS = new Set(['media', 'notifications']);

// A page needs them to reach a backend on its own machine.
const LOOPBACK_PERMISSIONS = new Set(['local-network-access', 'loopback-network']);
const LOOPBACK_HOSTS = new Set(['127.0.0.1', 'localhost', '[::1]']);

/** Other pages share the session: the documents in viewer windows, for example. */
export const isPermissionGranted = (permission: string, askingPage: string) => {
  if (!isOwnAddress(askingPage)) return false;
  if (ALLOWED_PERMISSIONS.has(permission)) return true;
  const isLocalBackend = LOOPBACK_HOSTS.has(new URL(hostSettings.backendUrl).hostname);
  return isLocalBackend && LOOPBACK_PERMISSIONS.has(permission);
};

export const limitPermissions = (session: Session) => {
  session.setPermissionRequestHandler((_page, permission, decide, { requestingUrl }) =>
    decide(isPermissionGranted(permission, requestingUrl)),
  );
  session.setPermissionCheckHandler((_page, permission, origin) => isPermissionGranted(permission, origin));
};
