import { setPermission } from './browser.ts';
import { toBrowserAddress } from './protocol.ts';
import type { WebContents } from './webContents.ts';

type RequestHandler = (
  page: WebContents,
  permission: string,
  decide: (isGranted: boolean) => void,
  details: { requestingUrl: string; isMainFrame: boolean },
) => void;

/** The desktop runtime's permissions by their names on the web. */
const PERMISSIONS = {
  media: ['microphone', 'camera'],
  notifications: ['notifications'],
  geolocation: ['geolocation'],
  'clipboard-read': ['clipboard-read'],
  'clipboard-sanitized-write': ['clipboard-write'],
  'idle-detection': ['idle-detection'],
  'local-network-access': ['local-network-access'],
  'local-network': ['local-network'],
  'loopback-network': ['loopback-network'],
};

class Session {
  #handler: RequestHandler = (_page, _permission, decide) => decide(true);

  setPermissionRequestHandler(handler: RequestHandler) {
    this.#handler = handler;
  }

  setPermissionCheckHandler() {}

  /** The browser cannot ask the application later on, so everything is decided before a page loads. */
  async decidePermissions(page: WebContents, address: string) {
    const { origin } = new URL(toBrowserAddress(address));
    const decisions = Object.entries(PERMISSIONS).flatMap(([permission, names]) => {
      let isGranted = false;
      const details = { requestingUrl: address, isMainFrame: true };
      this.#handler(page, permission, decision => (isGranted = decision), details);
      return names.map(name => setPermission(origin, name, isGranted));
    });
    await Promise.all(decisions);
  }
}

export const session = { defaultSession: new Session() };
