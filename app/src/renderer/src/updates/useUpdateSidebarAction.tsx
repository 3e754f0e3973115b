import { type ShellAction, WithOverlays } from '@morvela/ui';
import { CircleArrowDown, LoaderCircle } from 'lucide-react';
import { useLeavingNavigate } from '../forms/leaving.ts';
import { commonTexts } from '../locales/enCommon.ts';
import { NAV_PATHS } from '../navigation/navPaths.ts';
import type { UpdateStatusSnapshot } from './updateStore.ts';
import { useUpdateStatus } from './useUpdateStatus.ts';

const HINT_KEY = {
  ready: 'actions.updateReadyHint',
  downloading: 'actions.updateDownloadingHint',
  failed: 'actions.updateFailedHint',
} as const;

type UpdatePhase = keyof typeof HINT_KEY;

const updatePhase = (
  status: UpdateStatusSnapshot['status'],
  pendingVersion: string | null,
): UpdatePhase | null => {
  if (!pendingVersion) return null;
  if (status === 'ready') return 'ready';
  return status === 'error' ? 'failed' : 'downloading';
};

/** The sidebar's entry for an update that is on its way, ready or failed. */
export const useUpdateSidebarAction = (isCollapsed: boolean): ShellAction | null => {
  const { t } = commonTexts;
  const navigate = useLeavingNavigate();
  const { status, pendingVersion, check, restart } = useUpdateStatus();
  const phase = updatePhase(status, pendingVersion);
  if (!phase || !pendingVersion) return null;

  const title = t('actions.updateAvailable');
  const hint = t(HINT_KEY[phase], { version: pendingVersion });
  const act = {
    ready: restart,
    failed: () => void check(),
    downloading: () => void navigate(NAV_PATHS.help),
  };
  const icon = (
    <span className="app-update-action__icon">
      {phase === 'downloading' ? (
        <LoaderCircle size={18} className="animate-spin" />
      ) : (
        <CircleArrowDown size={18} />
      )}
      <span className="app-update-action__dot" />
    </span>
  );
  const namedIcon = (
    <span className="inline-flex">
      {icon}
      <span className="sr-only">{`${title}. ${hint}`}</span>
    </span>
  );
  return {
    key: 'update',
    onClick: act[phase],
    label: (
      <span className="app-update-action__label" title={hint}>
        <span className="app-update-action__title">{title}</span>
        <span className="app-update-action__hint">{hint}</span>
      </span>
    ),
    icon: isCollapsed ? (
      <WithOverlays fallback={namedIcon}>
        {({ Tooltip }) => (
          <Tooltip title={`${title} — ${hint}`} placement="right">
            {namedIcon}
          </Tooltip>
        )}
      </WithOverlays>
    ) : (
      icon
    ),
  };
};
