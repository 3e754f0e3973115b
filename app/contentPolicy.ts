import { createHash } from 'node:crypto';
import type { Plugin } from 'vite';
import { EMAIL_FRAME_SCRIPT } from './src/renderer/src/inbox/emailFrameScript.ts';
import type { ScreenSettings } from './src/shared/buildSettings.ts';

const LOOPBACK = ['http://127.0.0.1:*', 'http://localhost:*'];
const IDENTITY = ['https://identitytoolkit.googleapis.com', 'https://securetoken.googleapis.com'];
/** WhatsApp Business accounts are connected through a page of Facebook's. */
const FACEBOOK_SCRIPT = 'https://connect.facebook.net';
const FACEBOOK = ['https://www.facebook.com', 'https://web.facebook.com', 'https://graph.facebook.com'];

/** A mail's frame has the page's policy too, and its script stands in its markup. */
const MAIL_SCRIPT = `'sha256-${createHash('sha256').update(EMAIL_FRAME_SCRIPT).digest('base64')}'`;

const socketOf = (origin: string) => origin.replace(/^http/, 'ws');

/** What the page may load and talk to; the browser refuses everything else. */
export const contentPolicy = (settings: ScreenSettings, isDevelopmentRun: boolean) => {
  const origins = [settings.backendUrl, ...settings.contentOrigins].map(url => new URL(url).origin);
  const content = ["'self'", 'blob:', 'data:', ...LOOPBACK, ...origins, ...FACEBOOK];
  const directives = {
    'default-src': ["'self'"],
    // The development server puts a script of its own into the page; with a hash beside it, it would not run.
    'script-src': ["'self'", FACEBOOK_SCRIPT, isDevelopmentRun ? "'unsafe-inline'" : MAIL_SCRIPT],
    // The control kit writes its styles into the page as they are needed.
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'", 'data:'],
    'img-src': content,
    'media-src': content,
    'frame-src': [...content, ...(settings.documentDomain ? [`https://*.${settings.documentDomain}`] : [])],
    'object-src': content,
    'worker-src': ["'self'", 'blob:'],
    'connect-src': [
      ...content,
      ...[...LOOPBACK, ...origins].map(socketOf),
      ...[settings.socketUrl, settings.speechUrl].map(url => new URL(url).origin),
      ...IDENTITY,
    ],
    'base-uri': ["'self'"],
    'form-action': ["'self'"],
  };
  return Object.entries(directives)
    .map(([name, sources]) => `${name} ${[...new Set(sources)].join(' ')}`)
    .join('; ');
};

export const contentPolicyPlugin = (settings: ScreenSettings): Plugin => ({
  name: 'morvela-content-policy',
  transformIndexHtml: (_html, { server }) => [
    {
      tag: 'meta',
      attrs: {
        'http-equiv': 'Content-Security-Policy',
        content: contentPolicy(settings, server !== undefined),
      },
      injectTo: 'head-prepend',
    },
  ],
});
