import { type Tooltip as KitTooltip, WithOverlays } from '@morvela/ui';
import { type ComponentProps, type SyntheticEvent, useEffect, useRef, useState } from 'react';

type Props = ComponentProps<'div'> &
  Pick<ComponentProps<typeof KitTooltip>, 'placement'> & { delayMs?: number };

const sourceOf = ({ target }: SyntheticEvent) => (target as Element).closest<HTMLElement>('[data-tip]');

/**
 * Shows the `data-tip` of whatever in it is pointed at or reached by keyboard. One tooltip serves a list of any
 * length; one for each row would take longer to draw than the rows.
 */
export const TipArea = ({ placement = 'topLeft', delayMs = 100, children, ...rest }: Props) => {
  const [tip, setTip] = useState<{ text: string; box: DOMRect }>();
  const source = useRef<Element>(null);
  const wait = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(wait.current), []);

  const follow = (next: HTMLElement | null) => {
    if (next === source.current) return;
    source.current = next;
    clearTimeout(wait.current);
    setTip(undefined);
    const text = next?.dataset.tip;
    if (!text) return;
    wait.current = setTimeout(() => {
      // Its row may have gone meanwhile.
      if (next.isConnected) setTip({ text, box: next.getBoundingClientRect() });
    }, delayMs);
  };
  const forget = () => follow(null);

  return (
    <div
      {...rest}
      onPointerOver={event => follow(sourceOf(event))}
      onPointerLeave={forget}
      onFocus={event => event.target.matches(':focus-visible') && follow(sourceOf(event))}
      onBlur={forget}
      onPointerDown={forget}
      onWheel={forget}
    >
      {children}
      {tip && (
        <WithOverlays>
          {({ Tooltip }) => (
            <Tooltip open title={tip.text} placement={placement} styles={{ root: { maxWidth: 400 } }}>
              <span
                className="pointer-events-none fixed"
                style={{ left: tip.box.x, top: tip.box.y, width: tip.box.width, height: tip.box.height }}
              />
            </Tooltip>
          )}
        </WithOverlays>
      )}
    </div>
  );
};
