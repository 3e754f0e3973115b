import { z } from 'zod';

/** A password has rules only where it is set. */
export const loginSchema = z.object({ email: z.email(), password: z.string().min(1) });
export type LoginValues = z.infer<typeof loginSchema>;

export const forgotSchema = loginSchema.pick({ email: true });
export type ForgotValues = z.infer<typeof forgotSchema>;
