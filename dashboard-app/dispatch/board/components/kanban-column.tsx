/*
 * Draws a board column that is both a dnd-kit drop target and a virtualized list. The section is
 * registered as the target under the column's id, while an inner element scrolls. The virtualizer
 * works out from that element which cards to render and where; the list gets the full height, so
 * the scrollbar fits all cards although few are in the document.
 */
import { useDroppable } from "@dnd-kit/core";
import { useVirtualizer } from "@tanstack/react-virtual";
import { type ReactNode, useId, useRef } from "react";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

/** Whether the order that is being dragged may be dropped here; idle while none is. */
export type KanbanDropState = "valid" | "invalid" | "idle";

type KanbanColumnProps<Item extends { id: string }> = {
  id: string;
  title: string;
  /** Stands before the title. */
  leading?: ReactNode;
  /**
   * Shown in the header as given. It is independent of items, whose length alone drives the list
   * and the empty text.
   */
  count: number;
  emptyLabel: string;
  dropState: KanbanDropState;
  unavailableReason?: string | undefined;
  className?: string;
  items: readonly Item[];
  renderItem: (item: Item) => ReactNode;
};

/**
 * Only a first guess, replaced once a card is measured. Until then a row counts as 100 + 8 = 108
 * pixels, so the third card starts at 216.
 */
const CARD_HEIGHT = 100;
const ROW_GAP = 8;

/** One column of the board. Of its cards only those in sight exist. */
export function KanbanColumn<Item extends { id: string }>({
  id,
  title,
  leading,
  count,
  emptyLabel,
  dropState,
  unavailableReason,
  className,
  items,
  renderItem,
}: KanbanColumnProps<Item>) {
  const t = useTranslations("fleetDispatch.board");
  const titleId = useId();
  // The column is a target whatever dropState says; that value changes only its look and the data
  // attribute. Whether a drop counts has to be decided where the drag is handled.
  const { setNodeRef, isOver } = useDroppable({ id });
  const scroller = useRef<HTMLDivElement>(null);
  const virtualizer = useVirtualizer({
    count: items.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => CARD_HEIGHT + ROW_GAP,
    overscan: 6,
    // Measured heights are kept by order id, so they follow a card when the list is sorted anew or
    // one above it leaves. With the index as key, a card would inherit its predecessor's height.
    getItemKey: (index) => items[index]?.id ?? index,
  });
  return (
    <section
      ref={setNodeRef}
      aria-labelledby={titleId}
      data-drop-state={dropState}
      className={cn(
        "flex h-full w-72 shrink-0 flex-col rounded-xl border border-transparent bg-white transition-opacity",
        dropState === "valid" && "border-trovela-blue border-dashed bg-blue-surface",
        dropState === "valid" && isOver && "border-solid bg-blue-bg",
        dropState === "invalid" && "opacity-45",
        className,
      )}
    >
      <header title={unavailableReason} className="flex h-13 shrink-0 items-center gap-2 px-3">
        {leading}
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="truncate font-semibold text-sm">
            {title}
          </h2>
          {unavailableReason && <p className="truncate text-trovela-grey text-xs">{unavailableReason}</p>}
        </div>
        <span
          role="img"
          aria-label={t("count", { count })}
          className="rounded-full bg-trovela-creme px-2 font-medium text-xs leading-5 tabular-nums"
        >
          {count}
        </span>
      </header>
      <div ref={scroller} className="thin-scrollbar min-h-0 flex-1 overflow-y-auto px-2 pb-2">
        {items.length === 0 ? (
          <p className="px-2 py-6 text-center text-trovela-grey text-xs">{emptyLabel}</p>
        ) : (
          <ul className="relative" style={{ height: virtualizer.getTotalSize() }}>
            {virtualizer.getVirtualItems().map(({ key, index, start }) => {
              // An index without an item renders nothing. The gap is padding inside the row, not
              // margin, so that measuring the element includes it.
              const item = items[index];
              return (
                item && (
                  <li
                    key={key}
                    ref={virtualizer.measureElement}
                    data-index={index}
                    className="absolute inset-x-0 top-0"
                    style={{ paddingBottom: ROW_GAP, transform: `translateY(${start}px)` }}
                  >
                    {renderItem(item)}
                  </li>
                )
              );
            })}
          </ul>
        )}
      </div>
    </section>
  );
}
