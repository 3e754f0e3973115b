/** The button names the panel that it controls, and the panel hands the focus back to the button. */
export const KIRU_PANEL_ID = 'kiru-chat-panel';
export const KIRU_TRIGGER_ID = 'kiru-titlebar-trigger';
export const KIRU_SHORTCUT_HINT_ID = 'kiru-trigger-shortcut';
