/*
 * Draws one order as a card for narrow windows: status and time on top, then the numbered stops,
 * then vehicle type, origin and total. It fetches nothing directly; the order and the ready-made
 * texts come from the parent, while the status, tour and vehicle type are left to the cells
 * imported from the neighbouring modules. A click anywhere on the card reports the order's id.
 */
import { Truck } from "lucide-react";
import { currentOrderRouteStops } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { OriginBadge } from "../origin-badge";
import { OrderStatusBadge } from "./order-status-cell";
import type { OrderTime } from "./order-time-cell";
import { OrderVehicleTypeCell } from "./order-vehicle-type-cell";
import { StopNumber } from "./route-stops-summary";
import { LateOrderTourCell } from "./tour-group-row";

/**
 * The parent decides with the two show flags what a card may contain, and formats time and total
 * beforehand.
 */
type OrderMobileCardProps = {
  order: Order;
  organizationId: string;
  showOrigin: boolean;
  /**
   * Not enough alone: the tour appears only if the order also has a tourId.
   */
  showTour: boolean;
  /**
   * Without it the card shows a dash in place of day and time.
   */
  moment: OrderTime | undefined;
  /** The formatted total; nothing where prices are not shown. */
  total?: string | undefined;
  /**
   * Gets the id rather than the order, so one function can serve all cards.
   */
  onOpen: (orderId: string) => void;
};

/** An order in narrow windows. The whole card opens it. */
export function OrderMobileCard({
  order,
  organizationId,
  showOrigin,
  showTour,
  moment,
  total,
  onOpen,
}: OrderMobileCardProps) {
  // The texts come from the card's own section of the order list translations.
  const t = useTranslations("ordersList.card");
  // The whole card is one button, so its layout is made of spans, and nothing inside should be
  // clickable by itself. Stops are numbered from 1 by their position in the current route: the
  // entry at position 0 shows 1. A stop without a name shows just its address.
  return (
    <button
      type="button"
      onClick={() => onOpen(order.id)}
      className="flex w-full flex-col gap-2.5 rounded-xl bg-white p-3 text-start text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      <span className="flex items-center justify-between gap-2">
        <OrderStatusBadge order={order} organizationId={organizationId} />
        <span className="flex flex-col items-end text-end">
          <span className="font-semibold tabular-nums">{moment ? `${moment.day}, ${moment.time}` : "—"}</span>
          {showTour && order.tourId && (
            <span className="text-trovela-grey">
              <LateOrderTourCell order={order} organizationId={organizationId} />
            </span>
          )}
        </span>
      </span>
      {currentOrderRouteStops(order).map(({ name, address }, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a route may come to one place twice.
        <span key={position} className="flex gap-2.5">
          <StopNumber>{position + 1}</StopNumber>
          <span className="flex min-w-0 flex-col">
            {name && <span className="truncate font-medium">{name}</span>}
            <span className="truncate text-trovela-grey">{address}</span>
          </span>
        </span>
      ))}
      <span className="flex flex-wrap items-center gap-2 text-trovela-grey">
        <OrderVehicleTypeCell vehicleTypeId={order.vehicleTypeId} />
        <span aria-hidden="true">·</span>
        <span className="flex items-center gap-1">
          <Truck aria-hidden="true" className="size-4" />
          {t("delivery")}
        </span>
        {showOrigin && <OriginBadge origin={order.origin} bookingProduct={order.bookingProduct} size="sm" />}
        {total && <span className="ms-auto font-semibold text-trovela-navy tabular-nums">{total}</span>}
      </span>
    </button>
  );
}
