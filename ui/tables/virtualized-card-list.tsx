import { defaultRangeExtractor, type Range, useVirtualizer } from "@tanstack/react-virtual";
import { type KeyboardEvent, type ReactNode, useCallback, useEffect, useRef } from "react";
import { cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";

type VirtualizedCardListProps<Item> = {
  items: readonly Item[];
  /** The usual height of a card in pixels. */
  estimateSize: number;
  getKey: (item: Item) => string;
  renderItem: (item: Item) => ReactNode;
  /** Brought into sight when it changes. It and its neighbours always exist, so that the keyboard finds them. */
  shownKey?: string | null | undefined;
  gap?: number;
  header?: ReactNode;
  footer?: ReactNode;
  label?: string;
  /** For a page that moves through the list by keys of its own. */
  hasOwnKeys?: boolean;
  className?: string;
};

/** Up to so many cards are simply there. */
const MAX_PLAIN_CARDS = 40;
const OVERSCAN = 6;

/** A list that stays quick however long it gets: only the cards in sight exist. */
export function VirtualizedCardList<Item>({
  items,
  estimateSize,
  getKey,
  renderItem,
  shownKey,
  gap = 8,
  header,
  footer,
  label,
  hasOwnKeys = false,
  className,
}: VirtualizedCardListProps<Item>) {
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const listRef = useCallback((element: HTMLUListElement) => {
    list.current = element;
    return nextFocusRef(element);
  }, []);
  const isLong = items.length > MAX_PLAIN_CARDS;
  const shownIndex = shownKey ? items.findIndex((item) => getKey(item) === shownKey) : -1;
  const isShown = shownIndex >= 0;
  const virtualizer = useVirtualizer({
    count: isLong ? items.length : 0,
    getScrollElement: () => scroller.current,
    estimateSize: () => estimateSize + gap,
    overscan: OVERSCAN,
    getItemKey: (index) => getKey(items[index] as Item),
    scrollMargin: list.current?.offsetTop ?? 0,
    rangeExtractor: (range) => withNeighbours(range, shownIndex),
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what moves the card afterwards must not move the list.
  useEffect(() => {
    if (!isShown) return;
    if (isLong) virtualizer.scrollToIndex(shownIndex, { align: "auto" });
    else list.current?.children[shownIndex]?.scrollIntoView({ block: "nearest" });
  }, [shownKey, isShown, isLong]);

  return (
    <div ref={scroller} className={cn("thin-scrollbar relative min-h-0 flex-1 overflow-y-auto", className)}>
      {header}
      <ul
        ref={listRef}
        aria-label={label}
        onKeyDown={hasOwnKeys ? undefined : moveBetweenCards}
        className="relative"
        style={isLong ? { height: virtualizer.getTotalSize() } : undefined}
      >
        {isLong
          ? virtualizer.getVirtualItems().map(({ key, index, start }) => (
              <li
                key={key}
                ref={virtualizer.measureElement}
                data-index={index}
                data-position={index}
                aria-setsize={items.length}
                aria-posinset={index + 1}
                className="absolute inset-x-0 top-0"
                style={{
                  paddingBottom: gap,
                  transform: `translateY(${start - virtualizer.options.scrollMargin}px)`,
                }}
              >
                {renderItem(items[index] as Item)}
              </li>
            ))
          : items.map((item, index) => (
              <li key={getKey(item)} data-position={index} style={{ paddingBottom: gap }}>
                {renderItem(item)}
              </li>
            ))}
      </ul>
      {footer}
    </div>
  );
}

/** The cards in sight, and those around the shown one. */
function withNeighbours(range: Range, shown: number): number[] {
  const around = shown < 0 ? [] : [shown - 1, shown, shown + 1].filter((index) => index >= 0 && index < range.count);
  return [...new Set([...defaultRangeExtractor(range), ...around])].sort((one, other) => one - other);
}

/** Arrows lead from card to card, past whatever else can be pressed in them. */
function moveBetweenCards(event: KeyboardEvent<HTMLElement>): void {
  const isNext = event.key === "ArrowDown";
  if (event.defaultPrevented || !(isNext || event.key === "ArrowUp")) return;
  const card = (event.target as HTMLElement).closest("li");
  const position = Number(card?.dataset.position);
  const next = event.currentTarget.querySelector<HTMLElement>(
    `li[data-position="${position + (isNext ? 1 : -1)}"] button`,
  );
  if (!next) return;
  event.preventDefault();
  next.focus();
}
