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

type AccessOrigin = { from?: string; purpose?: "online-payment" };

export function platformAccessPath(
  step?: PlatformAccessStep,
  { from = "platform", purpose }: AccessOrigin = {},
): string {
  const query = new URLSearchParams();
  if (step) query.set("step", step);
  if (from !== "platform") query.set("from", from);
  if (purpose) query.set("purpose", purpose);
  return query.size > 0 ? `/fleet/platform-access?${query}` : "/fleet/platform-access";
}
