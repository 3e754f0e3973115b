import Inbox from 'lucide-react/icons/inbox';
import type { CSSProperties, ReactNode } from 'react';
import { cn } from '../theme/cn.ts';
import { isGiven } from './isGiven.ts';

// Names that callers may give for the picture; both mean the kit's own.
const PRESENTED_IMAGE_SIMPLE = 'presented-image-simple';
const PRESENTED_IMAGE_DEFAULT = 'presented-image-default';

export type EmptyProps = {
  description?: ReactNode;
  image?: ReactNode;
  children?: ReactNode;
  className?: string;
  style?: CSSProperties;
};

export function Empty({ description, image, children, className, style }: EmptyProps) {
  const hasOwnImage = isGiven(image) && image !== PRESENTED_IMAGE_SIMPLE && image !== PRESENTED_IMAGE_DEFAULT;
  return (
    <output
      className={cn('mx-auto flex max-w-96 flex-col items-center gap-3 py-10 text-center', className)}
      style={style}
    >
      {hasOwnImage ? (
        image
      ) : (
        <span
          className="flex size-12 items-center justify-center rounded-lg border bg-neutral-50 text-neutral-400"
          aria-hidden
        >
          <Inbox size={22} />
        </span>
      )}
      {isGiven(description) && <p className="m-0 text-[13px] font-medium text-neutral-600">{description}</p>}
      {children && <div>{children}</div>}
    </output>
  );
}

Empty.PRESENTED_IMAGE_SIMPLE = PRESENTED_IMAGE_SIMPLE;
Empty.PRESENTED_IMAGE_DEFAULT = PRESENTED_IMAGE_DEFAULT;
