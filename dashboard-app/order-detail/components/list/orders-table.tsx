import { memo, useMemo } from "react";
import { currentOrderRouteStops, isFirstOfTour } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import { OrderAgainLink } from "../order-again-link";
import { OriginBadge } from "../origin-badge";
import { OrderDriverCell } from "./order-driver-cell";
import { OrderStatusCell } from "./order-status-cell";
import { type OrderTime, OrderTimeCell } from "./order-time-cell";
import { OrderVehicleTypeCell } from "./order-vehicle-type-cell";
import { RouteStopsSummary } from "./route-stops-summary";
import { LateOrderTourCell, TourGroupHeaderRow } from "./tour-group-row";

type OrdersTableProps = {
  /** Nothing while the first page loads. */
  orders: readonly Order[] | undefined;
  organizationId: string;
  openOrderId?: string | undefined;
  copiedId?: string | undefined;
  showOrigin: boolean;
  /** Offers to place orders again that are done. */
  repeatsOrders?: boolean;
  timeOf: (order: Order) => OrderTime | undefined;
  /** The formatted total of an order; nothing where prices are not shown. */
  totalOf?: ((order: Order) => string) | undefined;
  onCopy: (orderId: string) => void;
  onOpen: (orderId: string) => void;
  /** Puts tours above their orders; where nobody plans tours it is left out. */
  onOpenTour?: ((tourId: string) => void) | undefined;
};

/** Beside a panel the list is narrower than its window. */
const WIDE_ONLY = "@max-[76rem]:hidden";
const PICTURE_ONLY = "@max-[76rem]:sr-only";
/** The cells beside a drawing alone keep enough distance for it. */
const PICTURE_CELL = "@max-[76rem]:px-0";
/** A tour is also named above its orders. */
const WIDEST_ONLY = "@max-[84rem]:hidden";
/** What a window shows of a list. */
const FIRST_ROWS = 12;

// An event changes one order; the cells of all others stay as they are.
const OrderRouteCell = memo(function OrderRouteCell({ order }: { order: Order }) {
  return <RouteStopsSummary stops={currentOrderRouteStops(order)} />;
});

type OrderTotalCellProps = { order: Order; totalOf: (order: Order) => string };
const OrderTotalCell = memo(function OrderTotalCell({ order, totalOf }: OrderTotalCellProps) {
  return totalOf(order);
});

/** The orders of one page. A row opens its order. */
export function OrdersTable({
  orders,
  organizationId,
  openOrderId,
  copiedId,
  showOrigin,
  repeatsOrders = false,
  timeOf,
  totalOf,
  onCopy,
  onOpen,
  onOpenTour,
}: OrdersTableProps) {
  const t = useTranslations("ordersList");
  const showTours = onOpenTour !== undefined && orders?.some(({ tourId }) => tourId !== "") === true;
  const columns = useMemo(() => {
    const all: (RecordTableColumn<Order> | false)[] = [
      {
        id: "status",
        header: t("columns.status"),
        className: "@min-[76rem]:min-w-54",
        lines: 2,
        cell: (order) => (
          <OrderStatusCell
            order={order}
            organizationId={organizationId}
            isCopied={order.id === copiedId}
            onCopy={onCopy}
          />
        ),
      },
      {
        id: "time",
        header: t("columns.pickup"),
        lines: 2,
        cell: (order) => <OrderTimeCell moment={timeOf(order)} />,
      },
      {
        id: "route",
        header: t("columns.route"),
        // The route takes the room that the others leave, and no more.
        className: "w-full max-w-0",
        lines: 2,
        cell: (order) => <OrderRouteCell order={order} />,
      },
      {
        id: "vehicle",
        // Beside a drawing alone, its head would take the room of names.
        header: <span className={PICTURE_ONLY}>{t("columns.type")}</span>,
        className: cn(PICTURE_CELL, "@min-[76rem]:min-w-47"),
        headerClassName: PICTURE_CELL,
        cell: (order) => <OrderVehicleTypeCell vehicleTypeId={order.vehicleTypeId} nameClassName={PICTURE_ONLY} />,
      },
      {
        id: "driver",
        header: t("columns.driver"),
        className: "min-w-42 max-w-42 whitespace-nowrap @min-[76rem]:min-w-48 @min-[76rem]:max-w-48",
        cell: (order) => <OrderDriverCell order={order} />,
      },
      showTours && {
        id: "tour",
        header: t("columns.onTour"),
        className: cn(WIDEST_ONLY, "min-w-32 leading-4.5 text-trovela-grey"),
        headerClassName: WIDEST_ONLY,
        cell: (order) => (order.tourId ? <LateOrderTourCell order={order} organizationId={organizationId} /> : "—"),
      },
      showOrigin && {
        id: "origin",
        header: t("columns.origin"),
        className: WIDE_ONLY,
        headerClassName: WIDE_ONLY,
        cell: (order) => <OriginBadge origin={order.origin} bookingProduct={order.bookingProduct} size="sm" />,
      },
      totalOf !== undefined && {
        id: "total",
        header: t("columns.price"),
        className: "min-w-24 whitespace-nowrap text-end font-semibold tabular-nums",
        headerClassName: "text-end",
        cell: (order) => <OrderTotalCell order={order} totalOf={totalOf} />,
      },
      repeatsOrders && {
        id: "again",
        header: <span className="sr-only">{t("actions.recreate")}</span>,
        // Lies over the end of its row, so that the route has the room.
        className: cn(WIDE_ONLY, "relative w-0 p-0!"),
        headerClassName: cn(WIDE_ONLY, "relative w-0 p-0!"),
        cell: (order) => (
          <span className="absolute inset-y-0 end-3 flex items-center opacity-0 transition-opacity focus-within:opacity-100 group-hover/row:opacity-100">
            <OrderAgainLink order={order} label={t("actions.recreate")} />
          </span>
        ),
      },
    ];
    return all.filter((column) => column !== false);
  }, [t, timeOf, organizationId, copiedId, showOrigin, showTours, repeatsOrders, totalOf, onCopy]);

  return (
    <RecordTable
      ariaLabel={t("title")}
      columns={columns}
      records={orders}
      getId={({ id }) => id}
      size="compact"
      tone="brand"
      firstRows={FIRST_ROWS}
      rowClassName="h-14 text-sm"
      onActivate={({ id }) => onOpen(id)}
      renderBeforeRow={({ tourId }, index) =>
        orders &&
        onOpenTour &&
        isFirstOfTour(orders, index) && (
          <TourGroupHeaderRow
            tourId={tourId}
            organizationId={organizationId}
            orders={orders.filter((order) => order.tourId === tourId)}
            onOpenTour={onOpenTour}
          />
        )
      }
      getRowProps={(order) => ({
        "aria-current": order.id === openOrderId || undefined,
        className: cn(
          "group/row",
          order.id === openOrderId && "bg-trovela-surface shadow-[inset_3px_0_var(--color-trovela-navy)]",
        ),
      })}
    />
  );
}
