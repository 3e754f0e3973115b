import { Button, Tooltip } from '@morvela/ui';
import { ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SetupModal } from './SetupModal.tsx';
import { SetupProgress } from './SetupProgress.tsx';
import { useFirmSetupCompletion } from './useFirmSetupCompletion.ts';

/** How far the firm's set-up has come, until it is complete. */
export const ProfileCompletionWidget = () => {
  const { t } = useTranslation('widgets');
  const completion = useFirmSetupCompletion();
  const [isOpen, setIsOpen] = useState(false);
  if (!completion.canView || completion.isComplete) return null;

  const { percentage, missingFieldKeys } = completion;
  const missingItems = missingFieldKeys
    .map(key => t(`profileCompletion.fields.${key}` as 'profileCompletion.title', key))
    .join(', ');
  return (
    <div className="app-titlebar__no-drag flex min-w-0 items-center gap-2">
      <SetupProgress
        type="circle"
        percent={percentage}
        size={24}
        strokeWidth={10}
        format={percent => `${percent}%`}
      />
      <div className="min-w-0 leading-tight">
        <div className="truncate text-xs font-medium">
          {t('profileCompletion.title', { percent: percentage })}
        </div>
        <div className="flex items-center gap-1 text-xxs text-neutral-600">
          <Tooltip title={t('profileCompletion.missingItems', { items: missingItems })} placement="bottom">
            <span className="truncate">
              {t('profileCompletion.missingCount', { count: missingFieldKeys.length })}
            </span>
          </Tooltip>
          <span aria-hidden>·</span>
          <Button variant="link" size="small" onClick={() => setIsOpen(true)}>
            {t('profileCompletion.completeAction')}
            <ChevronRight size={12} />
          </Button>
        </div>
      </div>
      <SetupModal isOpen={isOpen} completion={completion} onClose={() => setIsOpen(false)} />
    </div>
  );
};
