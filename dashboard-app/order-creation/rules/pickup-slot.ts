import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";
import type { OrderDraft } from "./order-draft";

type Scheduled = Pick<OrderDraft, "scheduledAt" | "facilityBookingIntents">;

const dayOf = (time: string) => formatZonedDateKey(new Date(time), DISPLAY_TIME_ZONE);

/** The slot at the dock where the goods are fetched. */
export const pickupSlot = ({ facilityBookingIntents = [] }: Scheduled) =>
  facilityBookingIntents.find(({ waypointIndex }) => waypointIndex === 0);

/** A slot at the place of pickup is the time of the pickup, unless another day was chosen since. */
export function atPickupSlot<Draft extends Scheduled>(draft: Draft): Draft {
  const slot = pickupSlot(draft);
  if (!slot || dayOf(slot.requestedStart) !== dayOf(draft.scheduledAt)) return draft;
  return { ...draft, scheduledAt: slot.requestedStart };
}
