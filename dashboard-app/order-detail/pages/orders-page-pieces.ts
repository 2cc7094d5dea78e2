import type { ComponentProps, ComponentType, RefObject } from "react";
import type { OrdersView } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { LazyOrderDetailContent } from "../components/drawer/order-drawer";

export type FleetRecordsProps = { view: OrdersView; organizationId: string; detailBase: string };

/** What a fleet has on its orders page beside the orders. */
export type FleetOrdersPieces = {
  AssignDriver: ComponentType<{ organizationId: string; order: Order; onClose: () => void }>;
  /** The tour or series that the address names. */
  Records: ComponentType<FleetRecordsProps>;
};

export type DriverOrderProps = Pick<
  ComponentProps<typeof LazyOrderDetailContent>,
  "orderId" | "onClose" | "context" | "initialSupportAction" | "onSupportActionBegun"
> & { onOpenOrder: (orderId: string) => void; leaveRef?: RefObject<(() => boolean) | null> };

/** What a driver works with on his orders page. */
export type DriverOrdersPieces = {
  preload: () => Promise<unknown>;
  Tours: ComponentType<{ onOpenTour: (id: string) => void }>;
  Order: ComponentType<DriverOrderProps>;
  TourSheet: ComponentType<{ tourId: string | undefined; onClose: () => void; onOpenOrder: (id: string) => void }>;
};
