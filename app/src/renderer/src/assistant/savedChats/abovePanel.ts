/** The stacking level of what opens over the assistant's panel and its menus. */
export const ABOVE_PANEL = 10050;
