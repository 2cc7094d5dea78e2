import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";

/** How soon a marketplace offer wants its driver. */
export type PickupTimingBucket = "now" | "today" | "later";

export type PickupTiming = {
  state: `pickup_${PickupTimingBucket | "unknown"}`;
  /** Last part of the keys `marketplaceOffer.status` and `marketplaceOffer.subtitle`. */
  labelToken: PickupTimingBucket | "unknown";
};

/** Until then, a pickup counts as now: the driver has to set off. */
const NOW_MS = 60 * 60_000;

const buckets: readonly string[] = ["now", "today", "later"] satisfies PickupTimingBucket[];
const isBucket = (text: string): text is PickupTimingBucket => buckets.includes(text);

export function pickupTimingBucket(order: { scheduledTime: string }, now: Date): PickupTimingBucket {
  const pickup = new Date(order.scheduledTime);
  // Without a time the goods are ready.
  if (Number.isNaN(pickup.getTime()) || pickup.getTime() - now.getTime() <= NOW_MS) return "now";
  const isToday = formatZonedDateKey(pickup, DISPLAY_TIME_ZONE) === formatZonedDateKey(now, DISPLAY_TIME_ZONE);
  return isToday ? "today" : "later";
}

export function pickupTimingPresentation(bucket = "now"): PickupTiming {
  const labelToken = isBucket(bucket) ? bucket : "unknown";
  return { state: `pickup_${labelToken}`, labelToken };
}
