/** Each person puts the prompt aside for one day, on this machine. */
const dismissKey = (userId: string, day: string) => `morvela:hrms:checkin-prompt:${userId}:${day}`;

export const wasDismissed = (userId: string, day: string) => {
  try {
    return localStorage.getItem(dismissKey(userId, day)) === '1';
  } catch {
    return false;
  }
};

export const rememberDismissal = (userId: string, day: string) => {
  try {
    localStorage.setItem(dismissKey(userId, day), '1');
  } catch {
    // It is asked again at the next visit.
  }
};
