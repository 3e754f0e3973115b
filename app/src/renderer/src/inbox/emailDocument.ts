import DOMPurify from 'dompurify';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { EMAIL_FRAME_SCRIPT } from './emailFrameScript.ts';

const STYLES = `
:root { color-scheme: only light; }
body {
  margin: 0;
  padding: 0;
  color: #374151;
  font-family: system-ui, -apple-system, 'Segoe UI', Roboto, sans-serif;
  line-height: 1.5;
  overflow-wrap: anywhere;
}
img {
  max-width: 100% !important;
  height: auto !important;
  border-radius: 4px;
  cursor: zoom-in;
  transition: opacity 0.15s;
}
img:hover { opacity: 0.92; }
`;

/** A mail brings its own pictures and styles. Nothing it names is fetched from its sender or anyone else. */
const mailPolicy = (scriptNonce: string) => {
  const ours = [screenSettings.backendUrl, ...screenSettings.contentOrigins].map(url => new URL(url).origin);
  const pictures = ['data:', 'blob:', ...ours].join(' ');
  return [
    "default-src 'none'",
    `img-src ${pictures}`,
    `media-src ${pictures}`,
    "style-src 'unsafe-inline'",
    'font-src data:',
    `script-src 'nonce-${scriptNonce}'`,
  ].join('; ');
};

/** A whole page that shows a mail as it was written, without anything of it that could run. */
export const emailDocument = (html: string, frameId: string): string => {
  const page = DOMPurify.sanitize(html, {
    USE_PROFILES: { html: true },
    WHOLE_DOCUMENT: true,
    RETURN_DOM: true,
  });
  // Nothing of it could be read.
  if (!page) return '';
  const head = page.querySelector('head');
  head?.insertAdjacentHTML(
    'afterbegin',
    `<meta charset="UTF-8">
    <meta http-equiv="Content-Security-Policy" content="${mailPolicy(frameId)}">`,
  );
  // Behind the mail's own styles, which they overrule.
  head?.insertAdjacentHTML(
    'beforeend',
    `<base target="_blank">
    <meta name="color-scheme" content="only light">
    <style>${STYLES}</style>
    <script nonce="${frameId}" data-frame-id="${frameId}">${EMAIL_FRAME_SCRIPT}</script>`,
  );
  return `<!doctype html>${page.outerHTML}`;
};
