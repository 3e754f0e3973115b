import {
  type ReactElement,
  type ReactNode,
  type Ref,
  type RefObject,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { type Overlays, WithOverlays } from './WithOverlays.tsx';

type AnchorProps = { trigger: RefObject<Element | null>; ref?: Ref<Element> };

/** Stands for the trigger, which is drawn elsewhere: the control kit places the overlay beside what this refers to. */
const Anchor = ({ trigger, ref }: AnchorProps) => {
  useImperativeHandle(ref, () => trigger.current!.firstElementChild!);
  return null;
};

export type LateOverlayProps = {
  open: boolean;
  /** Called when the trigger is clicked. */
  onOpenChange: (open: boolean) => void;
  trigger: ReactNode;
  /** Hangs an overlay of the control kit on the anchor. */
  children: (anchor: ReactElement, overlays: Overlays) => ReactNode;
};

/**
 * A trigger whose overlay is drawn from its first opening on. A page has dozens that are never opened, and each
 * would delay what people came for.
 */
export function LateOverlay({ open, onOpenChange, trigger, children }: LateOverlayProps) {
  const place = useRef<HTMLSpanElement>(null);
  const [wasOpened, setWasOpened] = useState(open);
  if (open && !wasOpened) setWasOpened(true);
  return (
    <>
      <span
        ref={place}
        role="presentation"
        className="contents"
        // The second half of a double click would undo the first.
        onClick={({ detail }) => detail < 2 && onOpenChange(!open)}
      >
        {trigger}
      </span>
      {wasOpened && <WithOverlays>{overlays => children(<Anchor trigger={place} />, overlays)}</WithOverlays>}
    </>
  );
}
