import type { AvailableHostBridge } from '../../../shared/hostBridge.ts';

/** In a plain browser nothing is stored on the machine and the host is never told anything. */
const substituteBridge: AvailableHostBridge = {
  auth: {
    getToken: async () => null,
    saveToken: async () => {},
    clearToken: async () => {},
  },
  app: { getVersion: async () => '1.0.7-dev' },
};

export const installSubstituteBridge = () => {
  window.api ??= substituteBridge;
};
