import { useTranslation } from 'react-i18next';

/** Stands where a screen is still to come. */
export const ComingSoon = () => {
  const { t } = useTranslation('common');
  return <p className="p-6 text-base text-neutral-600">{t('shell.comingSoon')}</p>;
};
