import { Navigate, useLocation, useSearchParams } from 'react-router';
import { screenSettings } from '../../../shared/buildSettings.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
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
