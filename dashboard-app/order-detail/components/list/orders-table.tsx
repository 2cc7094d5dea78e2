import { memo, useMemo } from "react";
import { currentOrderRouteStops, isFirstOfTour } from "#app/order-detail";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { cn, Skeleton } from "#ui/foundation";
import { DataTable, type DataTableColumn } from "#ui/tables";
import { OrderAgainLink } from "../order-again-link";
import { OriginBadge } from "../origin-badge";
import { OrderDriverCell } from "./order-driver-cell";
import { OrderStatusCell } from "./order-status-cell";
import { OrderTimeCell, useOrderTimes } from "./order-time-cell";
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
  /** The formatted total of an order; nothing where prices are not shown. */
  totalOf?: ((order: Order) => string) | undefined;
  onCopy: (orderId: string) => void;
  onOpen: (orderId: string) => void;
  /** Puts tours above their orders; where nobody plans tours it is left out. */
  onOpenTour?: ((tourId: string) => void) | undefined;
};

const WIDE_ONLY = "max-xl:hidden";
const NO_ORDERS: Order[] = [];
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
  totalOf,
  onCopy,
  onOpen,
  onOpenTour,
}: OrdersTableProps) {
  const t = useTranslations("ordersList");
  const timeOf = useOrderTimes();
  const showTours = onOpenTour !== undefined && orders?.some(({ tourId }) => tourId !== "") === true;
  const columns = useMemo(() => {
    const all: (DataTableColumn<Order> | false)[] = [
      {
        id: "status",
        header: t("columns.status"),
        meta: { className: "xl:min-w-54" },
        cell: ({ row: { original } }) => (
          <OrderStatusCell
            order={original}
            organizationId={organizationId}
            isCopied={original.id === copiedId}
            onCopy={onCopy}
          />
        ),
      },
      {
        id: "time",
        header: t("columns.pickup"),
        cell: ({ row: { original } }) => <OrderTimeCell moment={timeOf(original)} />,
      },
      {
        id: "route",
        header: t("columns.route"),
        // The route takes the room that the others leave, and no more.
        meta: { className: "w-full max-w-0" },
        cell: ({ row: { original } }) => <OrderRouteCell order={original} />,
      },
      {
        id: "vehicle",
        header: t("columns.type"),
        meta: { className: "xl:min-w-47" },
        cell: ({ row: { original } }) => (
          <OrderVehicleTypeCell vehicleTypeId={original.vehicleTypeId} nameClassName="max-xl:sr-only" />
        ),
      },
      {
        id: "driver",
        header: t("columns.driver"),
        meta: { className: "min-w-48 max-w-48 whitespace-nowrap" },
        cell: ({ row: { original } }) => <OrderDriverCell order={original} />,
      },
      showTours && {
        id: "tour",
        header: t("columns.onTour"),
        meta: { className: cn(WIDE_ONLY, "whitespace-nowrap text-trovela-grey"), headerClassName: WIDE_ONLY },
        cell: ({ row: { original } }) =>
          original.tourId ? <LateOrderTourCell orderId={original.id} tourId={original.tourId} /> : "—",
      },
      showOrigin && {
        id: "origin",
        header: t("columns.origin"),
        meta: { className: WIDE_ONLY, headerClassName: WIDE_ONLY },
        cell: ({ row: { original } }) => (
          <OriginBadge origin={original.origin} bookingProduct={original.bookingProduct} size="sm" />
        ),
      },
      totalOf !== undefined && {
        id: "total",
        header: t("columns.price"),
        meta: {
          className: "min-w-24 whitespace-nowrap text-end font-semibold tabular-nums",
          headerClassName: "text-end",
        },
        cell: ({ row: { original } }) => <OrderTotalCell order={original} totalOf={totalOf} />,
      },
      repeatsOrders && {
        id: "again",
        header: () => <span className="sr-only">{t("actions.recreate")}</span>,
        meta: { className: cn(WIDE_ONLY, "whitespace-nowrap text-end"), headerClassName: WIDE_ONLY },
        cell: ({ row: { original } }) => <OrderAgainLink order={original} label={t("actions.recreate")} />,
      },
    ];
    return all.filter((column) => column !== false);
  }, [t, timeOf, organizationId, copiedId, showOrigin, showTours, repeatsOrders, totalOf, onCopy]);

  return (
    <DataTable
      ariaLabel={t("title")}
      columns={columns}
      data={orders ?? NO_ORDERS}
      getRowId={({ id }) => id}
      size="compact"
      tone="brand"
      firstRows={FIRST_ROWS}
      isLoading={!orders}
      loadingContent={<PlaceholderRows columns={columns} />}
      onRowActivate={({ original }) => onOpen(original.id)}
      renderBeforeRow={({ original: { tourId }, index }) =>
        onOpenTour &&
        isFirstOfTour(orders ?? NO_ORDERS, index) && (
          <TourGroupHeaderRow
            tourId={tourId}
            organizationId={organizationId}
            orders={(orders ?? NO_ORDERS).filter((order) => order.tourId === tourId)}
            onOpenTour={onOpenTour}
          />
        )
      }
      getRowProps={({ original: order }) => ({
        "aria-current": order.id === openOrderId || undefined,
        className: cn(
          "h-14 text-sm",
          order.id === openOrderId && "bg-trovela-surface shadow-[inset_3px_0_var(--color-trovela-navy)]",
        ),
      })}
      headerRowClassName="text-xs"
    />
  );
}

function PlaceholderRows({ columns }: { columns: readonly DataTableColumn<Order>[] }) {
  return Array.from({ length: FIRST_ROWS }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: nothing tells them apart.
    <tr key={row} className="h-14 border-trovela-creme border-b">
      {columns.map(({ id, meta }) => (
        <td key={id} className={cn("px-4", meta?.className)}>
          <Skeleton className={cn("h-4", id === "route" ? "w-3/4" : "w-16")} />
        </td>
      ))}
    </tr>
  ));
}
