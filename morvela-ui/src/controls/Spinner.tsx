import type { ReactNode } from 'react';
import { cn } from '../theme/cn.ts';

export type SpinnerProps = {
  size?: 'small' | 'middle' | 'large';
  className?: string;
  /** What is busy. It stays in sight, and the spinner lies over it. */
  children?: ReactNode;
  /** Whether the children are busy. */
  spinning?: boolean;
  /** Milliseconds for which busy children look as ever: what is done by then does not flicker. */
  delay?: number;
};

/** The control kit's busy indicator, without its code: the first picture of a page may need it. */
export function Spinner({ size = 'middle', className, children, spinning = true, delay = 0 }: SpinnerProps) {
  const dots = <span className={`morvela-spinner__dots is-${size}`} />;
  if (children === undefined)
    return (
      <span className={cn('morvela-spinner', className)} aria-live="polite" aria-busy>
        {dots}
      </span>
    );
  return (
    <div className={cn('morvela-busy', className)} aria-live="polite" aria-busy={spinning}>
      <div className="morvela-busy__content" style={{ transitionDelay: spinning ? `${delay}ms` : undefined }}>
        {children}
      </div>
      {spinning && (
        <div className="morvela-busy__cover" style={{ transitionDelay: `${delay}ms` }}>
          {dots}
        </div>
      )}
    </div>
  );
}
