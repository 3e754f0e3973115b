import { screenSettings } from '../../../shared/buildSettings.ts';

export const SUPPORT_CONTACT = screenSettings.support;

export const supportMailto = (version: string) => {
  const subject = version ? `Morvela support (v${version})` : 'Morvela support';
  return `mailto:${SUPPORT_CONTACT.email}?subject=${encodeURIComponent(subject)}`;
};

export const supportTel = () => `tel:${SUPPORT_CONTACT.phone.replaceAll(/\s/g, '')}`;
