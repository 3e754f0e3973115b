import { Spinner } from '@morvela/ui';
import type { ComponentProps } from 'react';
import { LoadMoreMarker } from '../../widgets/LoadMoreMarker.tsx';

/** The end of a column: asks for its next page whenever it comes near the view. */
export const ColumnLoadMore = (props: ComponentProps<typeof LoadMoreMarker>) => (
  <div className="w-full">
    <LoadMoreMarker {...props} />
    {props.isLoading && (
      <div className="flex justify-center py-2">
        <Spinner size="small" />
      </div>
    )}
  </div>
);
