/*
 * Draws an order as a button that can be opened and dragged, with its reference, its times and
 * signs for warnings and conflicts. The parent places it through the style and gets the clicks and
 * drags back through callbacks. When an order moves to another line, its old block is removed and
 * a new one mounted, so the two pass the keyboard's focus on through a variable of the module.
 */
import { CalendarClock, TriangleAlert } from "lucide-react";
import { type CSSProperties, type DragEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { orderState } from "#app/order-detail/components";
import { formatZonedTime } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { cn, Spinner } from "#ui/foundation";
import { isMovableOrder, orderReferenceLabel, scheduledStart } from "../rules/scheduled-order";
import { MINUTE_MS } from "../rules/scheduler-time";
import { useOrderNotes } from "./use-order-notes";

type SchedulerOrderBlockProps = {
  order: Order;
  organizationId: string;
  timeZone: string;
  /** As it is drawn, also while somebody pulls at it. */
  durationMinutes: number;
  /** What else the driver has at this time. */
  conflicts: readonly string[];
  /**
   * While this is set the block shows a spinner and cannot be dragged, but it can still be opened.
   */
  isPending: boolean;
  style: CSSProperties;
  /**
   * The anchor is the block's own button.
   */
  onOpen: (anchor: HTMLElement) => void;
  onDragStart: (event: DragEvent) => void;
  onDragEnd: () => void;
  /** The handle that changes the duration. */
  children?: ReactNode;
};

/** The order that had the keyboard's focus when it left its driver's line: it takes the focus along to the next one. */
let leftWithFocus = "";

/** An order on the time line of its driver. */
export function SchedulerOrderBlock({
  order,
  organizationId,
  timeZone,
  durationMinutes,
  conflicts,
  isPending,
  style,
  onOpen,
  onDragStart,
  onDragEnd,
  children,
}: SchedulerOrderBlockProps) {
  const { tooltip, warning, conflict } = useOrderNotes(timeZone)(order, conflicts);
  const { progressClass } = orderState(order, organizationId).presentation;
  const start = scheduledStart(order);
  // Counts with the duration as drawn, not the order's own, so the text follows the handle: a
  // start at 09:00 and 90 minutes give 10:30. Without a start no times are shown.
  const end = start && new Date(start.getTime() + durationMinutes * MINUTE_MS);
  const hasWarning = Boolean(warning || conflict);

  const block = useRef<HTMLButtonElement>(null);
  // Has to be a layout effect: its cleanup runs while the old button is still in the document and
  // focused, and the new block's effect follows in the same commit.
  useLayoutEffect(() => {
    const button = block.current;
    // Takes the focus only if nothing else has it; after the focused button is removed, it falls
    // back to the body.
    if (leftWithFocus === order.id && document.activeElement === document.body) button?.focus();
    return () => {
      if (document.activeElement !== button) return;
      // Kept only until the microtask below, which runs after the commit. A block that appears
      // later therefore does not pull the focus to itself.
      leftWithFocus = order.id;
      // The next line shows it in the same moment, or it has left the schedule.
      queueMicrotask(() => {
        leftWithFocus = "";
      });
    };
  }, [order.id]);

  // The handle stands beside the button and not inside it, so pulling at it neither opens the
  // order nor starts the button's drag.
  return (
    <div className="group absolute" style={style}>
      <button
        ref={block}
        type="button"
        data-block={order.id}
        title={tooltip}
        draggable={isMovableOrder(order, organizationId) && !isPending}
        onClick={({ currentTarget }) => onOpen(currentTarget)}
        onDragStart={onDragStart}
        onDragEnd={onDragEnd}
        className={cn(
          "relative flex size-full flex-col justify-center overflow-hidden rounded-md border border-trovela-creme-dark bg-white ps-2 pe-0.5",
          "text-start text-xs leading-4 shadow-xs outline-none hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue",
          hasWarning && "border-amber-progress",
          isPending && "cursor-wait opacity-60",
        )}
      >
        <span aria-hidden="true" className={cn("absolute inset-y-0 start-0 w-1", progressClass)} />
        <span className="flex min-w-0 items-center gap-1 font-medium">
          {isPending && <Spinner className="size-3 shrink-0" />}
          {warning && <CalendarClock aria-hidden="true" className="size-3 shrink-0 text-amber-text" />}
          {conflict && <TriangleAlert aria-hidden="true" className="size-3 shrink-0 text-amber-text" />}
          <span className="truncate">{orderReferenceLabel(order)}</span>
        </span>
        {start && end && (
          <span className="truncate text-[11px] text-trovela-grey tabular-nums">
            {formatZonedTime(start, timeZone)}–{formatZonedTime(end, timeZone)}
          </span>
        )}
        {hasWarning && <span className="sr-only">{[warning, conflict].filter(Boolean).join(". ")}</span>}
      </button>
      {children}
    </div>
  );
}
