import { formatZonedDateKey } from "#app/runtime";
import type { OrderDraft } from "./order-draft";

type Scheduled = Pick<OrderDraft, "scheduledAt" | "facilityBookingIntents">;

/** The slot at the dock where the goods are fetched. */
export const pickupSlot = ({ facilityBookingIntents = [] }: Scheduled) =>
  facilityBookingIntents.find(({ waypointIndex }) => waypointIndex === 0);

/** A slot at the place of pickup is the time of the pickup, unless another day was chosen since. Days are the site's. */
export function atPickupSlot<Draft extends Scheduled>(draft: Draft): Draft {
  const slot = pickupSlot(draft);
  const dayOf = (time: string) => formatZonedDateKey(new Date(time), slot?.timeZone);
  if (!slot || dayOf(slot.requestedStart) !== dayOf(draft.scheduledAt)) return draft;
  return { ...draft, scheduledAt: slot.requestedStart };
}
