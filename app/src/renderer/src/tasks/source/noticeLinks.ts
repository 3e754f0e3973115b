import { screenSettings } from '../../../../shared/buildSettings.ts';
import { isSafeHttpUrl } from '../../browser/isSafeHttpUrl.ts';

/** Only documents of our own storage: the page's content policy admits no other frames. */
export const isEmbeddableDocumentUrl = (
  url: string | undefined,
  { documentDomain } = screenSettings,
): url is string => {
  if (!isSafeHttpUrl(url) || !documentDomain) return false;
  const { protocol, hostname } = new URL(url);
  return protocol === 'https:' && hostname.endsWith(`.${documentDomain}`);
};

export type NoticeLinks = {
  /** May be shown inside the dialog. */
  embedUrl?: string;
  /** Opens outside. */
  portalUrl?: string;
};

/** A document that can't be shown here can still be opened where it is. */
export const resolveNoticeLinks = (
  documentUrl: string | undefined,
  portalUrl: string | undefined,
  settings = screenSettings,
): NoticeLinks => {
  const portal = isSafeHttpUrl(portalUrl) ? { portalUrl } : {};
  if (isEmbeddableDocumentUrl(documentUrl, settings)) return { embedUrl: documentUrl, ...portal };
  return isSafeHttpUrl(documentUrl) ? { portalUrl: documentUrl, ...portal } : portal;
};
