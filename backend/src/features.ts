import type { Routes } from './http/app.ts';
import { authRoutes } from './auth/authRoutes.ts';

/** Every feature's routes, all below /api. A feature adds one line. */
export const features: Routes[] = [authRoutes];
