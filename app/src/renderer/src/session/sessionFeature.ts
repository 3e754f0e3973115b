import type { Feature } from '../Feature.ts';
import type { authApi } from './authApi.ts';
import { authReducer } from './authSlice.ts';
import { personChangeMiddleware } from './personChangeMiddleware.ts';

export const sessionFeature = {
  ownErrors: ['login', 'changePassword'] satisfies (keyof typeof authApi.endpoints)[],
  slices: { auth: authReducer },
  middleware: [personChangeMiddleware],
} satisfies Feature;
