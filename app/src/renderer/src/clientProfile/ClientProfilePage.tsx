import { type Client, isEnrichmentInFlight } from '@morvela/contract/clients';
import { Button, Empty, ErrorState, Spinner } from '@morvela/ui';
import { useState } from 'react';
import { useStore } from 'react-redux';
import { useNavigate, useParams } from 'react-router';
import { clientsApi, useGetClientQuery } from '../clients/clientsApi.ts';
import { clientsTexts } from '../locales/enClients.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { ApiError } from '../requests/apiErrors.ts';
import type { RootState } from '../store/store.ts';
import { ClientProfileContent } from './ClientProfileContent.tsx';

const IN_FLIGHT_POLL_MS = 8000;

/** One client, and everything the firm does for them. */
export const ClientProfilePage = () => {
  const { id = '' } = useParams();
  // Tabs, pages and open dialogs belong to one client.
  return <ClientLoader key={id} id={id} />;
};

/** Whoever comes from a list sees the client at once, as the list has told of them. */
const useListedClient = (id: string): Client | undefined => {
  const store = useStore<RootState>();
  const [listed] = useState(() => {
    const state = store.getState();
    return clientsApi.util
      .selectCachedArgsForQuery(state, 'getClients')
      .flatMap(asked => clientsApi.endpoints.getClients.select(asked)(state).data?.data ?? [])
      .find(client => client.id === id);
  });
  return listed;
};

const ClientLoader = ({ id }: { id: string }) => {
  const { t } = clientsTexts;
  const navigate = useNavigate();
  const listed = useListedClient(id);
  const [isInFlight, setIsInFlight] = useState(false);
  const { data, error, isFetching, refetch } = useGetClientQuery(id, {
    refetchOnMountOrArgChange: true,
    pollingInterval: isInFlight ? IN_FLIGHT_POLL_MS : 0,
  });
  const client = data ?? listed;
  const isStillInFlight = isEnrichmentInFlight(client?.enrichmentStatus);
  if (isStillInFlight !== isInFlight) setIsInFlight(isStillInFlight);

  const isGone = (error as ApiError | undefined)?.status === 404;
  if (client && !isGone) {
    return <ClientProfileContent client={client} isOutdated={error !== undefined} reload={refetch} />;
  }
  if (isFetching) {
    return (
      <output className="flex flex-1 flex-col items-center justify-center gap-3 text-[13px] text-neutral-600">
        <Spinner size="large" />
        {t('profile.loading')}
      </output>
    );
  }
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3">
      {isGone ? (
        <Empty description={t('profile.notFound')} />
      ) : (
        <ErrorState
          title={t('profile.loadFailed')}
          retryLabel={t('profile.tryAgain')}
          onRetry={() => void refetch()}
        />
      )}
      <Button onClick={() => void navigate(NAV_PATHS.clients)}>{t('profile.backToClients')}</Button>
    </div>
  );
};
