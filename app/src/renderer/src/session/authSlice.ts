import type { FirmStatus, LoginAnswer } from '@morvela/contract/auth';
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** The signed-in person. The first role decides which firm is active. */
export type AuthUser = LoginAnswer & {
  activeFirmId: string | null;
  activeFirmStatus: FirmStatus | null;
  /** The active firm's id, or an empty text. */
  tenantId: string;
};

export type AuthState = {
  accessToken: string | null;
  user: AuthUser | null;
  /** "loading" only until the page knows whether someone is still signed in. */
  status: 'loading' | 'authenticated' | 'unauthenticated';
  firmStatus: FirmStatus | null;
  firmStatusResolved: boolean;
};

declare module '../store/store.ts' {
  interface RootState {
    auth: AuthState;
  }
}

const initialState: AuthState = {
  accessToken: null,
  user: null,
  status: 'loading',
  firmStatus: null,
  firmStatusResolved: false,
};

const enter = (state: AuthState, user: AuthUser) => {
  state.user = user;
  state.firmStatus = user.activeFirmStatus;
  state.firmStatusResolved = true;
};

const signedOut = (): AuthState => ({ ...initialState, status: 'unauthenticated' });

const authSlice = createSlice({
  name: 'auth',
  initialState,
  reducers: {
    tokenRehydrated: (state, { payload }: PayloadAction<string>) => {
      state.accessToken = payload;
    },
    credentialsReceived: (state, { payload }: PayloadAction<{ accessToken: string; user?: AuthUser }>) => {
      state.accessToken = payload.accessToken;
      if (payload.user) enter(state, payload.user);
      state.status = 'authenticated';
    },
    sessionVerified: (state, { payload }: PayloadAction<{ accessToken: string; user: AuthUser }>) => {
      state.accessToken = payload.accessToken;
      enter(state, payload.user);
      state.status = 'authenticated';
    },
    firmStatusAdvanced: (state, { payload }: PayloadAction<FirmStatus>) => {
      state.firmStatus = payload;
      state.firmStatusResolved = true;
    },
    unauthenticated: signedOut,
    /** Carries the message that tells the person why. */
    sessionRevoked: (_state, _action: PayloadAction<string>) => signedOut(),
  },
});

export const authReducer = authSlice.reducer;
export const {
  tokenRehydrated,
  credentialsReceived,
  sessionVerified,
  firmStatusAdvanced,
  unauthenticated,
  sessionRevoked,
} = authSlice.actions;
