/** How far the delivery of a shop's order is. */
export enum ShopDeliveryStatus {
  UNSPECIFIED = 0,
  SCHEDULED = 1,
  SEARCHING_DRIVER = 2,
  DRIVER_ASSIGNED = 3,
  IN_TRANSIT = 4,
  DELIVERED = 5,
  CANCELLED = 6,
  NO_DRIVER_FOUND = 7,
}

/** Why a shop's checkout offered no delivery, or an order could not be taken over. */
export enum ShopQuoteFailureReason {
  UNSPECIFIED = 0,
  CONNECTION_NOT_FOUND = 1,
  CONNECTION_UNINSTALLED = 2,
  SHOP_MODE_UNVERIFIED = 3,
  MISSING_ACCESS_SCOPES = 4,
  CURRENCY_UNSUPPORTED = 5,
  PRICING_SNAPSHOT_MISSING = 6,
  PRICING_POLICY_NEEDS_REPAIR = 7,
  CARRIER_COST_CAP_REQUIRED = 8,
  SUBTOTAL_REQUIRED = 9,
  SCHEDULING_POLICY_INVALID = 10,
  OUTSIDE_DELIVERY_HOURS = 11,
  BILLING_NOT_READY = 12,
  PICKUP_NOT_CONFIGURED = 13,
  DESTINATION_INCOMPLETE = 14,
  NO_VEHICLE_CONFIGURED = 15,
  VEHICLE_PACKAGE_DATA_MISSING = 16,
  VEHICLE_NO_FIT = 17,
  VEHICLE_RECOMMENDATION_FAILED = 18,
  EXTRA_SERVICES_UNAVAILABLE = 19,
  PICKUP_ADDRESS_UNRESOLVABLE = 20,
  DESTINATION_ADDRESS_UNRESOLVABLE = 21,
  QUOTE_UNAVAILABLE = 22,
  CURRENCY_MISMATCH = 23,
  EXTRA_SERVICES_QUOTE_MISMATCH = 24,
  CARRIER_COST_ABOVE_CAP = 25,
  PRICING_POLICY_INVALID = 26,
}

type NameOf<Values> = Exclude<keyof Values, "UNSPECIFIED">;
export type ShopDeliveryStatusName = NameOf<typeof ShopDeliveryStatus>;
export type ShopQuoteFailureName = NameOf<typeof ShopQuoteFailureReason>;

/** What last happened in a store, as the platform notes it in the connection's free data. Unknown values are left out. */
export function readShopActivity(metadata: Record<string, unknown>): {
  delivery: ShopDeliveryStatusName | null;
  failure: ShopQuoteFailureName | null;
} {
  const { lastDeliveryStatus: status, lastQuoteFailureReason: reason } = metadata;
  return {
    delivery:
      (typeof status === "number" && status > 0 && (ShopDeliveryStatus[status] as ShopDeliveryStatusName)) || null,
    failure:
      (typeof reason === "number" && reason > 0 && (ShopQuoteFailureReason[reason] as ShopQuoteFailureName)) || null,
  };
}
