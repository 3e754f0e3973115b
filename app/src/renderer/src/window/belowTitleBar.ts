/** The title bar lies above everything, so what opens from it has to clear its lower edge. */
export const BELOW_TITLE_BAR = { offset: [0, 14] };
