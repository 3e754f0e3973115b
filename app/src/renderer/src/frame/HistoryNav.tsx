import { ChevronLeft, ChevronRight } from 'lucide-react';
import { commonTexts } from '../locales/enCommon.ts';
import { TitleBarButton } from '../window/TitleBarButton.tsx';
import { useHistoryNavigation } from './useHistoryNavigation.ts';

export const HistoryNav = ({ className = '' }: { className?: string }) => {
  const { t } = commonTexts;
  const { canGoBack, canGoForward, goBack, goForward } = useHistoryNavigation();
  const steps = [
    {
      label: t('actions.back'),
      hint: canGoBack ? t('actions.backHint') : t('actions.noPrevious'),
      isOpen: canGoBack,
      go: goBack,
      Icon: ChevronLeft,
    },
    {
      label: t('actions.forward'),
      hint: canGoForward ? t('actions.forwardHint') : t('actions.noNext'),
      isOpen: canGoForward,
      go: goForward,
      Icon: ChevronRight,
    },
  ];
  return (
    <fieldset aria-label={t('actions.historyControls')} className={`app-history ${className}`}>
      {steps.map(({ label, hint, isOpen, go, Icon }) => (
        <TitleBarButton key={label} label={label} tip={hint} disabled={!isOpen} onClick={go}>
          <Icon size={16} />
        </TitleBarButton>
      ))}
    </fieldset>
  );
};
