import { Spinner } from '@morvela/ui';
import type { ReactElement } from 'react';

/** Stands in an opened list while more of it is on the way. */
export const ListSpinner = () => (
  <div className="flex justify-center py-1.5">
    <Spinner size="small" />
  </div>
);

export const withMoreToCome = (list: ReactElement, isLoading: boolean) => (
  <>
    {list}
    {isLoading && <ListSpinner />}
  </>
);
