/** What a fleet goes through before it may drive the platform's orders. */
export const PLATFORM_ACCESS_STEPS = [
  "business_details",
  "people",
  "business_registration",
  "liability_insurance",
  "vehicle_registration",
  "transport_licence",
  "tax",
  "payout",
  "review",
  "status",
] as const;

export type PlatformAccessStep = (typeof PLATFORM_ACCESS_STEPS)[number];
