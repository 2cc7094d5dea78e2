import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";

/** Whether a fleet names a price before it confirms a booking, and how firm that is. */
export type BookingQuoteMode = "off" | "estimate" | "binding";

export const normalizeBookingQuoteMode = (value: string): BookingQuoteMode =>
  value === "estimate" || value === "binding" ? value : "off";

/** Who collects the money for a booking. */
export type CustomerPaymentPolicy = "inherit" | "fleet_handles_payment" | "trovela_online_checkout";

export const normalizeCustomerPaymentPolicy = (value: string): CustomerPaymentPolicy =>
  value === "inherit" || value === "trovela_online_checkout" ? value : "fleet_handles_payment";

export const timestampToIsoOrNull = (timestamp: Timestamp | undefined): string | null =>
  timestamp ? timestampDate(timestamp).toISOString() : null;

export const timestampToIsoOrEpoch = (timestamp: Timestamp | undefined): string =>
  timestampToIsoOrNull(timestamp) ?? new Date(0).toISOString();
