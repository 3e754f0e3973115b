import type { Feature } from '../Feature.ts';
import { sentryMiddleware } from './sentryMiddleware.ts';

export const errorReportsFeature = { middleware: [sentryMiddleware] } satisfies Feature;
