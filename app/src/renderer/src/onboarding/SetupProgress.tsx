import { ProgressBar } from '@morvela/ui';
import type { ComponentProps } from 'react';

export const SetupProgress = (props: ComponentProps<typeof ProgressBar>) => (
  <ProgressBar strokeColor="#18776f" {...props} />
);
