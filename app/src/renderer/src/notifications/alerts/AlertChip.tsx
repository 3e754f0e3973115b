import { ChevronRight, X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { commonTexts } from '../../locales/enCommon.ts';
import { CategoryIcon } from '../CategoryIcon.tsx';
import { dismissInAppAlert, useInAppChip } from './inAppChip.ts';

const DURATION_MS = 5000;
const BUTTON =
  'cursor-pointer rounded focus-visible:outline-2 focus-visible:outline-primary-600 hover:text-primary-700';

const leaveTo = (go: () => void) => () => {
  dismissInAppAlert();
  go();
};

/** The newest notification, for a moment, under the bell. */
export const AlertChip = ({ onShowAll }: { onShowAll: () => void }) => {
  const { t } = commonTexts;
  const chip = useInAppChip();
  const pill = useRef<HTMLOutputElement>(null);
  useEffect(() => {
    if (!chip || !pill.current) return undefined;
    const listening = new AbortController();
    const { signal } = listening;
    let timer = setTimeout(dismissInAppAlert, DURATION_MS);
    const stay = () => clearTimeout(timer);
    const leave = () => {
      timer = setTimeout(dismissInAppAlert, DURATION_MS);
    };
    pill.current.addEventListener('mouseenter', stay, { signal });
    pill.current.addEventListener('mouseleave', leave, { signal });
    return () => {
      stay();
      listening.abort();
    };
  }, [chip]);

  if (!chip) return null;
  const { alert, more, onOpen } = chip;
  return (
    <output
      ref={pill}
      className="absolute top-[calc(100%+16px)] right-0 flex w-max max-w-85 items-center gap-2 rounded-full border bg-surface-card py-1.5 pr-2 pl-3 text-sm text-neutral-900 shadow-lg transition duration-150 [-webkit-app-region:no-drag] starting:-translate-y-1 starting:opacity-0"
    >
      <button
        type="button"
        title={alert.body ?? undefined}
        onClick={leaveTo(() => onOpen(alert.id))}
        className={`flex min-w-0 items-center gap-1.5 ${BUTTON}`}
      >
        <CategoryIcon category={alert.category} size={12} className="shrink-0" />
        <span className="truncate">{alert.title}</span>
      </button>
      {more > 0 && (
        <button
          type="button"
          aria-label={t('notifications.chipMore', { count: more })}
          onClick={leaveTo(onShowAll)}
          className={`flex shrink-0 items-center font-semibold text-primary-700 ${BUTTON}`}
        >
          +{more}
          <ChevronRight size={12} aria-hidden />
        </button>
      )}
      <button
        type="button"
        aria-label={t('notifications.chipDismiss')}
        onClick={dismissInAppAlert}
        className={`grid size-5 shrink-0 place-items-center text-neutral-500 ${BUTTON}`}
      >
        <X size={12} aria-hidden />
      </button>
    </output>
  );
};
