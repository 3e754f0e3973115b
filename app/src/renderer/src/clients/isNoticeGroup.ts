import type { ClientNoticeGroup, ClientNoticeItem } from '@morvela/contract/clients';

export const isNoticeGroup = (item: ClientNoticeItem): item is ClientNoticeGroup =>
  'notices' in item && Array.isArray(item.notices);
