import type { NoticeSyncPortal } from '@morvela/contract/clients';
import { useSyncClientEnrichmentMutation, useSyncClientNoticesMutation } from '../../clients/clientsApi.ts';
import { clientsTexts } from '../../locales/enClients.ts';
import { toasts } from '../../notices/toasts.ts';

/** With a new login, the portals are asked again. The dialog need not wait for it. */
export const useStartSync = (clientId: string) => {
  const [syncClient] = useSyncClientEnrichmentMutation();
  const [syncNotices] = useSyncClientNoticesMutation();
  return async (portalType: NoticeSyncPortal) => {
    const [{ error }] = await Promise.all([syncClient(clientId), syncNotices({ clientId, portalType })]);
    if (error) toasts.error(clientsTexts.t('credentials.syncStartFailed'));
  };
};
