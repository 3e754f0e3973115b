import type { ReactNode } from 'react';
import { commonTexts } from '../locales/enCommon.ts';
import { useLongWait } from './useLongWait.ts';

type Props = {
  /** Whether it has taken long already. */
  isLate?: boolean;
  /** What stands there as long as nothing is wrong. */
  children?: ReactNode;
};

/** Stands where a screen will be, and says so when that takes long. It is drawn with what the page itself brought. */
export const ScreenOnItsWay = ({ isLate, children }: Props) => {
  const { t } = commonTexts;
  const { wait, tryAgain } = useLongWait(isLate);
  if (wait === 'usual')
    return children ?? <p className="py-20 text-center text-neutral-600">{t('connection.trying')}</p>;
  const isEndless = wait === 'endless';
  return (
    <div role="alert" className="mx-auto flex max-w-sm flex-col items-center gap-3 py-20 text-center">
      <h1 className="text-base font-semibold text-neutral-900">
        {t(isEndless ? 'connection.newPageNeeded' : 'connection.screenNotHere')}
      </h1>
      <p className="text-sm text-neutral-600">
        {t(isEndless ? 'connection.newPageReason' : 'connection.screenComes')}
      </p>
      <button
        type="button"
        className="cursor-pointer rounded-lg border border-solid border-neutral-200 bg-white px-4 py-2 text-sm font-medium text-neutral-900 hover:bg-neutral-50"
        onClick={tryAgain}
      >
        {t(isEndless ? 'connection.reload' : 'connection.tryAgain')}
      </button>
    </div>
  );
};
