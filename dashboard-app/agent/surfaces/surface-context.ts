/*
 * Describes the side panel to the agent: which orders and drivers are visible, which one is
 * focused and where the map is centred. Orders are first cut down to the waiting ones, and drivers
 * are located once for both the focused driver and the middle of all. The current time comes in
 * with the view, so the module reads no clock.
 */
import { locationFreshness } from "#app/fleet/driver-presence";
import type { FleetDriver } from "#app/fleet/drivers";
import type { AgentSurfaceContext } from "#sdk/agent";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/**
 * Applies to each list by itself: up to 500 orders and up to 500 drivers.
 */
const MAX_VISIBLE = 500;
const WAITING = [OrderStatus.PENDING, OrderStatus.ACCEPTED];

type Point = { lat: number; lng: number };

export type FocusedEntity = { kind: "order" | "driver"; id: string } | null;

type SidePanelView = {
  canCreateOrder: boolean;
  focused: FocusedEntity;
  orders: readonly Pick<Order, "id" | "status" | "pickup">[];
  /** Missing until they have been read. */
  drivers: readonly Pick<FleetDriver, "id" | "location" | "lastSeenAt">[] | undefined;
  /** Where the organization is at home, or else any map begins. */
  home: Point;
  nowMs: number;
};

function pointOf(place: { latitude: number; longitude: number } | null | undefined): Point | undefined {
  const point = place && { lat: place.latitude, lng: place.longitude };
  return point && Number.isFinite(point.lat) && Number.isFinite(point.lng) ? point : undefined;
}

/** What a dispatcher has before him while he asks in the side panel. */
export function sidePanelContext(view: SidePanelView): AgentSurfaceContext {
  const { canCreateOrder, focused, drivers = [], home, nowMs } = view;
  const orders = view.orders.filter(({ status }) => WAITING.includes(status));
  const located = drivers.flatMap(({ id, location, lastSeenAt }) => {
    // An expired position takes the driver out of the centring only; his id stays among the
    // visible ones.
    const point = locationFreshness(lastSeenAt, nowMs) === "expired" ? undefined : pointOf(location);
    return point ? [{ id, point }] : [];
  });
  // Searched among the waiting orders, so a focused order in another status is still reported as
  // selected but does not centre the map.
  const order = focused?.kind === "order" ? orders.find(({ id }) => id === focused.id) : undefined;
  const driver = focused?.kind === "driver" ? located.find(({ id }) => id === focused.id) : undefined;
  return {
    canCreateOrder,
    selectedOrderId: focused?.kind === "order" ? focused.id : null,
    selectedDriverId: focused?.kind === "driver" ? focused.id : null,
    mapCenter: pointOf(order?.pickup) ?? driver?.point ?? middleOf(located.map(({ point }) => point)) ?? home,
    visibleOrderIds: orders.slice(0, MAX_VISIBLE).map(({ id }) => id),
    visibleDriverIds: drivers.slice(0, MAX_VISIBLE).map(({ id }) => id),
  };
}

function middleOf(points: readonly Point[]): Point | undefined {
  // The mean of no points would be 0 / 0, which is NaN, and `??` would not pass on to `home`.
  if (points.length === 0) return undefined;
  const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  return { lat: mean(points.map(({ lat }) => lat)), lng: mean(points.map(({ lng }) => lng)) };
}
