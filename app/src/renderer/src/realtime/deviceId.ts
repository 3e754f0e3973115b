const DEVICE_ID_KEY = 'morvela.deviceId';
const DEVICE_ID_PATTERN = /^[\w-]{8,64}$/;

/** Tells the user's devices apart. Where nothing can be stored, every call answers a new one. */
export const deviceId = (openStorage: () => Storage = () => localStorage): string => {
  const created = crypto.randomUUID();
  try {
    const storage = openStorage();
    const stored = storage.getItem(DEVICE_ID_KEY);
    if (stored && DEVICE_ID_PATTERN.test(stored)) return stored;
    storage.setItem(DEVICE_ID_KEY, created);
  } catch {
    // The device simply looks new at every connection.
  }
  return created;
};
