import { Spinner } from '@morvela/ui';

/** Stands in the content area until a screen's code is there. */
export const ScreenLoading = () => (
  <div className="flex h-full min-h-60 items-center justify-center">
    <Spinner size="large" />
  </div>
);
