import { useVirtualizer } from '@tanstack/react-virtual';
import { isValidElement, useRef, type ReactNode } from 'react';

// A longer stack draws only the cards in view.
const CARDS_DRAWN_WHOLE = 60;
const USUAL_CARD_HEIGHT_PX = 120;

/** Cards one below the other, scrolling when they are higher than the space left to them. */
export function CardStack({ cards }: { cards: ReactNode[] }) {
  const scroller = useRef<HTMLDivElement>(null);
  const keyAt = (index: number) => {
    const card = cards[index];
    return (isValidElement(card) && card.key) || index;
  };
  // A short stack is measured too, so that nothing jumps when it grows into a long one.
  // oxlint-disable-next-line react/incompatible-library -- nothing here is kept between drawings
  const { getTotalSize, getVirtualItems, measureElement } = useVirtualizer({
    count: cards.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => USUAL_CARD_HEIGHT_PX,
    getItemKey: keyAt,
    gap: 8,
    overscan: 5,
  });
  const isLong = cards.length > CARDS_DRAWN_WHOLE;
  const drawn = isLong
    ? getVirtualItems()
    : cards.map((_, index) => ({ index, key: keyAt(index), start: 0 }));

  return (
    <div ref={scroller} className="min-h-0 overflow-y-auto px-2 pt-px pb-2">
      <div
        className={isLong ? 'relative' : 'flex flex-col gap-2'}
        style={isLong ? { height: getTotalSize() } : undefined}
      >
        {drawn.map(({ index, key, start }) => (
          <div
            key={key}
            ref={measureElement}
            data-index={index}
            className={isLong ? 'absolute inset-x-0' : undefined}
            style={isLong ? { top: start } : undefined}
          >
            {cards[index]}
          </div>
        ))}
      </div>
    </div>
  );
}
