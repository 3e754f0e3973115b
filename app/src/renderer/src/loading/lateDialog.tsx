import { type ComponentType, useEffect, useState } from 'react';
import { lateScreen } from './screen.tsx';
import { whenIdle } from './whenIdle.ts';

/** A dialog that is drawn from its first opening on. Its code comes once the screen around it stands. */
export const lateDialog = <Props extends { open: boolean }>(load: () => Promise<ComponentType<Props>>) => {
  const Dialog = lateScreen(load);
  return (props: Props) => {
    const { open } = props;
    const [wasOpened, setWasOpened] = useState(open);
    if (open && !wasOpened) setWasOpened(true);
    useEffect(() => whenIdle(() => void Dialog.preload()), []);
    return wasOpened && <Dialog {...props} />;
  };
};
