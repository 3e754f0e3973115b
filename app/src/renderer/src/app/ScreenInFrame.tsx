import { Spinner } from '@morvela/ui';
import { Suspense } from 'react';
import { Outlet } from 'react-router';

/** The content area shows that a screen is on its way; the frame around it stays. */
export const ScreenInFrame = () => (
  <Suspense
    fallback={
      <div className="flex h-full min-h-60 items-center justify-center">
        <Spinner size="large" />
      </div>
    }
  >
    <Outlet />
  </Suspense>
);
