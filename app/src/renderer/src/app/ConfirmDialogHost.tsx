import { Suspense, useEffect, useRef, useState } from 'react';
import { type ConfirmRequest, registerConfirmListener } from './confirmDialog.ts';
import { screen, withControlKit } from './screen.tsx';

export const ConfirmDialog = screen(
  withControlKit(() => import('./ConfirmDialog.tsx').then(file => file.ConfirmDialog)),
);

/** Shows what `confirmDialog` asks. There is one for the whole application. */
export function ConfirmDialogHost() {
  const shown = useRef<ConfirmRequest>(null);
  const [request, setRequest] = useState<ConfirmRequest | null>(null);

  useEffect(() => {
    const settle = (isConfirmed: boolean) => shown.current?.resolve(isConfirmed);
    const remove = registerConfirmListener(next => {
      // Nobody can answer a question that another one covers.
      settle(false);
      shown.current = next;
      setRequest(next);
    });
    return () => {
      remove();
      settle(false);
    };
  }, []);

  if (!request) return null;
  return (
    <Suspense>
      <ConfirmDialog
        request={request}
        onAnswer={isConfirmed => {
          request.resolve(isConfirmed);
          setRequest(null);
        }}
      />
    </Suspense>
  );
}
