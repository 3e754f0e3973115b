// The small edition of the library: people wait for this screen at every start.
import * as z from 'zod/mini';

/** A password has rules only where it is set. */
export const loginSchema = z.object({ email: z.email(), password: z.string().check(z.minLength(1)) });
export type LoginValues = z.infer<typeof loginSchema>;

export const forgotSchema = z.object({ email: z.email() });
export type ForgotValues = z.infer<typeof forgotSchema>;
