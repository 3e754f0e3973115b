const RECORD_CHOICE_KEY = 'morvela.huddle.recordChoice';

/** Whether the person wants new calls recorded, where the firm leaves that to them. */
export const readRecordChoice = () => {
  try {
    return localStorage.getItem(RECORD_CHOICE_KEY) === '1';
  } catch {
    return false;
  }
};

export const saveRecordChoice = (wantsRecording: boolean) => {
  try {
    localStorage.setItem(RECORD_CHOICE_KEY, wantsRecording ? '1' : '0');
  } catch {
    // It holds until the window closes.
  }
};
