/*
 * Builds the cache keys for reads that need more in their key than a generated query puts there.
 * Some extend a key handed in, so a match on that key's beginning still finds them; others begin
 * with a fixed word. invalidateOrderQueries looks for the quoted order id anywhere in the hashed
 * key, so its position is free.
 */
import type { QueryKey } from "@tanstack/react-query";

/**
 * Keys of what is read about an order otherwise than by one generated query. They all hold the order's id, by which a change
 * of the order finds them.
 */
export const orderQueryKeys = {
  tourStopTimes: (stopTimesKey: QueryKey, tour: { tourId: string; etag: string }) => [...stopTimesKey, tour],
  // A missing id becomes null, so undefined and null lead to the same entry.
  workspaceOrder: (orderKey: QueryKey, organizationId?: string | null, userId?: string | null) => [
    ...orderKey,
    organizationId ?? null,
    userId ?? null,
  ],
  rebooking: (organizationId: string, userId: string, orderId: string) => [
    "order-rebooking",
    organizationId,
    userId,
    orderId,
  ],
  // With the etag in the key, a new version of the order is read into an entry of its own.
  waypointConstraints: (orderId: string, waypointId: string, etag: string) => [
    "waypoint-constraints",
    orderId,
    waypointId,
    etag,
  ],
  customerLoadingTime: (loadingTimeKey: QueryKey, organizationId: string, userId: string) => [
    ...loadingTimeKey,
    { scope: [organizationId, userId] },
  ],
  driverExecution: (organizationId: string, userId: string, orderId: string) => [
    "fleet-driver-execution",
    organizationId,
    userId,
    orderId,
  ],
  driverLoadingTime: (organizationId: string, userId: string, orderId: string) => [
    "fleet-driver-loading",
    organizationId,
    userId,
    orderId,
  ],
  podInvites: (orderId: string) => ["order-pod-invites", orderId],
} as const;

/**
 * The common beginning of the quote keys, by which they can be matched together.
 */
export const INTERNAL_ORDER_QUOTE_KEY = ["internal-order-quote"] as const;

export const internalOrderQuoteKey = (organizationId: string, inputFingerprint: string, scope: unknown) => [
  ...INTERNAL_ORDER_QUOTE_KEY,
  organizationId,
  inputFingerprint,
  scope,
];

export const orderCheckoutQueryKeys = {
  configuration: (organizationId: string, userId: string) => ["order-checkout-configuration", organizationId, userId],
  // Another amount makes another key, so methods read for the old amount are not shown for it.
  methods: (organizationId: string, clientIntentId: string, amount: unknown) => [
    "order-checkout-methods",
    organizationId,
    clientIntentId,
    amount,
  ],
} as const;
