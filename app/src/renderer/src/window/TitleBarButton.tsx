import type { ComponentProps } from 'react';

type Props = Omit<ComponentProps<'button'>, 'aria-label'> & {
  label: string;
  /** What the title bar's `TipArea` shows when it is pointed at: the label, unless there is more to say. */
  tip?: string;
};

/** An icon in the title bar that can be pressed. */
export const TitleBarButton = ({ label, tip = label, ...rest }: Props) => (
  // A disabled button tells nobody that the pointer is over it; what stands around it does.
  <span data-tip={tip} className="inline-flex has-disabled:cursor-not-allowed">
    <button type="button" aria-label={label} className="app-titlebar__button" {...rest} />
  </span>
);
