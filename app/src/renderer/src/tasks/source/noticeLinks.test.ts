import { expect, test } from 'vitest';
import { screenSettings } from '../../../../shared/buildSettings.ts';
import { type NoticeLinks, resolveNoticeLinks } from './noticeLinks.ts';

const settings = { ...screenSettings, documentDomain: 'storage.example' };
const stored = 'https://notices.storage.example/asmt-10.pdf';
const portal = 'https://gst.example/notices/1';

test.each<[string | undefined, string | undefined, NoticeLinks]>([
  [stored, portal, { embedUrl: stored, portalUrl: portal }],
  [stored, 'javascript:alert(1)', { embedUrl: stored }],
  ['http://notices.storage.example/a.pdf', undefined, { portalUrl: 'http://notices.storage.example/a.pdf' }],
  ['https://evilstorage.example/a.pdf', portal, { portalUrl: portal }],
  ['https://evilstorage.example/a.pdf', '/notices/1', { portalUrl: 'https://evilstorage.example/a.pdf' }],
  ['file:///etc/passwd', '', {}],
  [undefined, undefined, {}],
])('a notice at %s, on its portal at %s', (documentUrl, portalUrl, links) => {
  expect(resolveNoticeLinks(documentUrl, portalUrl, settings)).toEqual(links);
});
