import { Navigate, useLocation, useSearchParams } from 'react-router';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { inboxApi } from '../inbox/inboxApi.ts';
import { INBOX_CHANNEL_PERMISSIONS } from '../inbox/inboxChannels.ts';
import { integrationsApi } from '../inbox/integrationsApi.ts';
import type { AskAhead } from '../loading/screen.tsx';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import { mayAny } from '../permissions/usePermissions.ts';
import { MailInbox } from './MailInbox.tsx';

/** Direct messages were once part of the inbox, and old links still lead here. */
export const InboxPage = () => {
  const { state } = useLocation() as { state: { dmClient?: unknown } | null };
  const [parameters] = useSearchParams();
  const channel = parameters.get('channel');
  if (channel === 'circle' && screenSettings.circleEnabled) {
    const thread = parameters.get('thread');
    const search = new URLSearchParams({ tab: 'circle', ...(thread && { thread }) });
    return <Navigate to={`${NAV_PATHS.mdm}?${search}`} replace />;
  }
  if (channel === 'dm' || state?.dmClient)
    return <Navigate to={`${NAV_PATHS.mdm}?tab=team`} state={state} replace />;
  return <MailInbox />;
};

const askForMessages: AskAhead = user => async dispatch => {
  if (!mayAny(user, INBOX_CHANNEL_PERMISSIONS)) return;
  await Promise.all([
    dispatch(inboxApi.endpoints.getInboxMessages.initiate({}, { subscribe: false })),
    // Where there are several, each message says which one it came to.
    dispatch(integrationsApi.endpoints.getConnectedAccounts.initiate(undefined, { subscribe: false })),
  ]);
};
InboxPage.askAhead = askForMessages;
