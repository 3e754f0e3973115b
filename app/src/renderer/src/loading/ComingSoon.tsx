import { commonTexts } from '../locales/enCommon.ts';

/** Stands where a screen is still to come. */
export const ComingSoon = () => {
  const { t } = commonTexts;
  return <p className="p-6 text-base text-neutral-600">{t('shell.comingSoon')}</p>;
};
