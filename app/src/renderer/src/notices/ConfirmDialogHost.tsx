import { useEffect, useRef, useState } from 'react';
import { type ConfirmRequest, registerConfirmListener } from './confirmDialog.ts';
import { lateScreen } from '../loading/screen.tsx';
import { useAppSelector } from '../store/storeHooks.ts';

export const ConfirmDialog = lateScreen(() => import('./ConfirmDialog.tsx').then(file => file.ConfirmDialog));

/** Shows what `confirmDialog` asks. There is one for the whole application; no question outlasts its session. */
export function ConfirmDialogHost() {
  const userId = useAppSelector(state => state.auth.user?.id);
  return <Questions key={userId} />;
}

function Questions() {
  const shown = useRef<ConfirmRequest>(null);
  const [request, setRequest] = useState<ConfirmRequest | null>(null);
  const [isOpen, setIsOpen] = useState(false);

  useEffect(() => {
    const settle = (isConfirmed: boolean) => shown.current?.resolve(isConfirmed);
    const remove = registerConfirmListener(next => {
      // Nobody can answer a question that another one covers.
      settle(false);
      shown.current = next;
      setRequest(next);
      setIsOpen(true);
    });
    return () => {
      remove();
      settle(false);
    };
  }, []);

  if (!request) return null;
  return (
    <ConfirmDialog
      request={request}
      // It stays in place while it closes, and gives the focus back to where it was.
      isOpen={isOpen}
      onAnswer={isConfirmed => {
        request.resolve(isConfirmed);
        setIsOpen(false);
      }}
    />
  );
}
