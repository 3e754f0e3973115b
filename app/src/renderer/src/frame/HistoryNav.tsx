import { Button, Tooltip } from '@morvela/ui';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useHistoryNavigation } from './useHistoryNavigation.ts';

export const HistoryNav = ({ className = '' }: { className?: string }) => {
  const { t } = useTranslation('common');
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
        // A disabled button tells nobody that the pointer is over it; what stands around it does.
        <Tooltip key={label} title={hint} placement="bottom">
          <span>
            <Button
              variant="text"
              size="small"
              aria-label={label}
              disabled={!isOpen}
              onClick={go}
              icon={<Icon size={16} />}
            />
          </span>
        </Tooltip>
      ))}
    </fieldset>
  );
};
