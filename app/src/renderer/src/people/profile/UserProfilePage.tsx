import { PERMISSIONS } from '@morvela/contract/permissions';
import { Button, Empty, ErrorState } from '@morvela/ui';
import { useNavigate, useParams } from 'react-router';
import { userManagementTexts } from '../../locales/enUserManagement.ts';
import { NAV_PATHS } from '../../navigation/navPaths.ts';
import { usePermissions } from '../../permissions/usePermissions.ts';
import type { ApiError } from '../../requests/apiErrors.ts';
import { useGetUsersQuery } from '../../users/usersApi.ts';
import { LoadingLine } from '../../widgets/LoadingLine.tsx';
import { UserProfileContent } from './UserProfileContent.tsx';

/** One of the firm's people, what they do and what they may do. */
export const UserProfilePage = () => {
  const { t } = userManagementTexts;
  const { id = '' } = useParams();
  const navigate = useNavigate();
  const seesTeam = usePermissions().has(PERMISSIONS.USERS_VIEW);
  const asked = { userId: id, includeInactive: true, includePartners: true };
  const { currentData, isFetching, error, refetch } = useGetUsersQuery(asked);
  const member = currentData?.find(({ userId }) => userId === id);

  // Tabs, pages and open dialogs belong to one person.
  if (member) return <UserProfileContent key={id} member={member} />;
  if (isFetching) return <LoadingLine>{t('profile.loading')}</LoadingLine>;
  const hasFailed = error !== undefined && (error as ApiError).status !== 400;
  return (
    <div className="flex flex-1 flex-col items-center justify-center gap-3">
      {hasFailed ? (
        <ErrorState
          title={t('profile.loadFailed')}
          retryLabel={t('common.tryAgain')}
          onRetry={() => void refetch()}
        />
      ) : (
        <Empty description={t('profile.notFound')} />
      )}
      {seesTeam && (
        <Button onClick={() => void navigate(NAV_PATHS.userManagement)}>
          {t('profile.backToUserManagement')}
        </Button>
      )}
    </div>
  );
};
