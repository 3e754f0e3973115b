import { Button, Tooltip } from '@morvela/ui';
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { widgetsTexts } from '../locales/enWidgets.ts';
import { SetupModal } from './SetupModal.tsx';
import { SetupProgress } from './SetupProgress.tsx';
import { useFirmSetupCompletion } from './useFirmSetupCompletion.ts';

/** How far the firm's set-up has come, until it is complete. */
export const ProfileCompletionWidget = () => {
  const { t } = widgetsTexts;
  const completion = useFirmSetupCompletion();
  const [isOpen, setIsOpen] = useState(false);
  if (!completion.canView || completion.isComplete) return null;

  const { percentage, missingFieldKeys } = completion;
  const missingItems = missingFieldKeys
    .map(key => t(`profileCompletion.fields.${key}` as 'profileCompletion.title', key))
    .join(', ');
  const title = t('profileCompletion.title', { percent: percentage });
  return (
    <div className="app-titlebar__no-drag flex min-w-0 items-center gap-2 leading-4">
      <SetupProgress
        type="circle"
        aria-label={title}
        percent={percentage}
        size={24}
        strokeWidth={10}
        format={percent => `${percent}%`}
        classNames={{ indicator: 'text-[8px] font-semibold' }}
      />
      <div className="min-w-0">
        <div className="truncate text-xs font-medium max-md:hidden">{title}</div>
        <div className="flex items-center gap-1 text-xs text-neutral-500">
          <Tooltip title={t('profileCompletion.missingItems', { items: missingItems })} placement="bottom">
            <span className="truncate max-md:hidden">
              {t('profileCompletion.missingCount', { count: missingFieldKeys.length })}
            </span>
          </Tooltip>
          <span aria-hidden className="max-md:hidden">
            ·
          </span>
          <Button
            variant="link"
            size="small"
            className="h-auto gap-0.5 p-0 text-xs font-medium text-primary-700"
            icon={<ChevronRight size={12} />}
            iconPlacement="end"
            onClick={() => setIsOpen(true)}
          >
            <span className="max-md:sr-only">{t('profileCompletion.completeAction')}</span>
          </Button>
        </div>
      </div>
      <SetupModal isOpen={isOpen} completion={completion} onClose={() => setIsOpen(false)} />
    </div>
  );
};
