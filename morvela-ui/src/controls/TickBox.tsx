import { type ComponentProps, useEffect, useRef } from 'react';

export type TickBoxProps = ComponentProps<'input'> & {
  /** Neither on nor off: some of what it stands for is. */
  indeterminate?: boolean;
};

/** Looks like the control kit's checkbox, which takes many times as long to draw: a list has dozens. */
export function TickBox({ indeterminate = false, ...rest }: TickBoxProps) {
  const box = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (box.current) box.current.indeterminate = indeterminate;
  }, [indeterminate]);
  return <input {...rest} ref={box} type="checkbox" className="morvela-tick-box" />;
}
