/*
 * Builds the short texts that name an order by its route or its sender. A name is preferred where
 * one is known, and the shortened address stands in for it otherwise.
 */
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { shortAddress } from "./order-address";
import { resolveOrderBookerPresentation } from "./order-booker";
import { lastDeliveryIndex, lastDeliveryWaypoint } from "./route-waypoints";
import { waypointDisplayName } from "./waypoint-details";

/** "Musterweg 1 → Hafenstraße 4": from the pickup to the last delivery. */
export const orderHeadline = (order: Order): string =>
  `${shortAddress(order.pickup?.address)} → ${shortAddress(lastDeliveryWaypoint(order)?.address)}`;

export const waypointLabel = (order: Order, index: number, address: string | undefined): string =>
  waypointDisplayName(order, index) ?? shortAddress(address);

/**
 * Whoever booked comes first; the name at waypoint 0, the pickup, is the substitute.
 */
export const pickupPartyName = (order: Order): string | undefined =>
  resolveOrderBookerPresentation(order).primaryName ?? waypointDisplayName(order, 0);

/** For lists that name an order by whoever sends the goods. @public */
export const pickupLabel = (order: Order): string => pickupPartyName(order) ?? shortAddress(order.pickup?.address);

/**
 * Index and address have to mean the same stop, since either may supply the label.
 */
export const destinationLabel = (order: Order): string =>
  waypointLabel(order, lastDeliveryIndex(order), lastDeliveryWaypoint(order)?.address);
