import { createAction } from '@reduxjs/toolkit';

/** Someone else has signed in, or the same person for another firm: what the last one left behind must go. */
export const personChanged = createAction('auth/personChanged');
