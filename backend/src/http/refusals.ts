/** A refusal in the words of the person who reads it. Throw one anywhere; it becomes the answer. */
export class Refusal extends Error {
  readonly statusCode: number;
  readonly messages: string | string[];
  readonly code: string | undefined;

  constructor(statusCode: number, messages: string | string[], code?: string) {
    super(typeof messages === 'string' ? messages : messages.join(' '));
    this.statusCode = statusCode;
    this.messages = messages;
    this.code = code;
  }
}

export const badRequest = (message: string | string[], code?: string) => new Refusal(400, message, code);
/** Only for a missing or expired sign-in; the screens answer it by renewing their token. */
export const notSignedIn = (message: string, code?: string) => new Refusal(401, message, code);
export const forbidden = (message: string, code?: string) => new Refusal(403, message, code);
export const notFound = (message: string, code?: string) => new Refusal(404, message, code);
export const conflict = (message: string, code?: string) => new Refusal(409, message, code);
export const tooManyRequests = (message: string, code?: string) => new Refusal(429, message, code);
