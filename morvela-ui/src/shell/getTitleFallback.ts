import type { ReactNode } from 'react';

type TitleSources = { appName: string; topbarTitle?: ReactNode; activeLabel?: ReactNode };

/** The given title, else the current entry's label where it is plain text, else the application's name. */
export const getTitleFallback = ({ appName, topbarTitle, activeLabel }: TitleSources): ReactNode => {
  if (topbarTitle != null && topbarTitle !== '') return topbarTitle;
  return typeof activeLabel === 'string' || typeof activeLabel === 'number' ? activeLabel : appName;
};
