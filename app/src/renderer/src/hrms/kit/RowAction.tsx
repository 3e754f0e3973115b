import { Button, type ButtonProps } from '@morvela/ui';
import { useState } from 'react';

type Props = Pick<ButtonProps, 'variant' | 'danger' | 'icon' | 'children'> & { run: () => Promise<unknown> };

/** Does something with a row at once. It takes no second click until that is done; the other rows stay at hand. */
export const RowAction = ({ run, ...button }: Props) => {
  const [isBusy, setIsBusy] = useState(false);
  const act = async () => {
    setIsBusy(true);
    await run();
    setIsBusy(false);
  };
  return <Button variant="text" size="small" {...button} loading={isBusy} onClick={() => void act()} />;
};
