import { RefreshCw } from 'lucide-react';
import { useEffect } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { TitleBarButton } from '../window/TitleBarButton.tsx';
import { useGlobalRefresh } from './useGlobalRefresh.ts';

export const RefreshButton = () => {
  const { t } = commonTexts;
  const { refresh, isRefreshing } = useGlobalRefresh();

  useEffect(() => {
    const refreshByKey = (press: KeyboardEvent) => {
      if (!(press.ctrlKey || press.metaKey) || press.shiftKey || press.key.toLowerCase() !== 'r') return;
      press.preventDefault();
      void refresh();
    };
    window.addEventListener('keydown', refreshByKey);
    return () => window.removeEventListener('keydown', refreshByKey);
  }, [refresh]);

  return (
    <TitleBarButton
      label={t('actions.refresh')}
      tip={t('actions.refreshHint')}
      disabled={isRefreshing}
      onClick={() => void refresh()}
    >
      <RefreshCw size={16} className={isRefreshing ? 'animate-spin' : undefined} />
    </TitleBarButton>
  );
};
