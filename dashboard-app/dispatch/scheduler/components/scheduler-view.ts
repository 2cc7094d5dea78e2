import type { DragEvent } from "react";
import type { FleetDriver } from "#app/fleet/drivers";
import type { TimeWindow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import type { SchedulerLane } from "../rules/scheduler-lanes";

/** The order that is being dragged. */
export type SchedulerDrag = {
  order: Order;
  scheduledTime: string;
  durationMinutes: number;
  pickupWindow: TimeWindow | null;
};

/** What the day and the week show alike, and what can be done in both. */
export type SchedulerViewProps = {
  lanes: readonly SchedulerLane[];
  orders: readonly Order[];
  ordersById: ReadonlyMap<string, Order>;
  tours: readonly Tour[];
  drivers: readonly FleetDriver[];
  organizationId: string;
  timeZone: string;
  drag: SchedulerDrag | undefined;
  pendingOrderIds: ReadonlySet<string>;
  /** Orders that are shown with their tour. */
  reservedOrderIds: ReadonlySet<string>;
  onOpenOrder: (order: Order, anchor: HTMLElement) => void;
  onOpenTour: (tour: Tour, anchor: HTMLElement) => void;
  onDragStart: (order: Order, event: DragEvent) => void;
  onDragEnd: () => void;
  onDropOrder: (orderId: string, instant: Date, lane: SchedulerLane) => void;
};

const ORDER_DRAG_TYPE = "application/x-trovela-order";

export function writeDraggedOrder({ dataTransfer }: DragEvent, orderId: string): void {
  dataTransfer.setData(ORDER_DRAG_TYPE, orderId);
  dataTransfer.effectAllowed = "move";
}

export const readDraggedOrder = ({ dataTransfer }: DragEvent): string => dataTransfer.getData(ORDER_DRAG_TYPE);

/** Whether the pointer has left an element, and not only for one of its own children. */
export function hasLeft({ currentTarget, relatedTarget, clientX, clientY }: DragEvent): boolean {
  if (relatedTarget instanceof Node) return !currentTarget.contains(relatedTarget);
  // Not every browser says where the pointer has gone.
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect();
  return clientX <= left || clientX >= right || clientY <= top || clientY >= bottom;
}

export const LANE_HEADER_CLASS = "sticky start-0 z-10 w-56 shrink-0 border-trovela-creme border-e bg-white";

/** Over lanes that do not take the dragged order. */
export const HATCHED_CLASS =
  "bg-[repeating-linear-gradient(135deg,var(--color-trovela-creme)_0_6px,transparent_6px_12px)]";

export const DAY_COLUMN_CLASS = "min-w-36 flex-1 basis-0 border-trovela-creme not-last:border-e";
