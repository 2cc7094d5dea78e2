/*
 * Fills in the contact of the first stop from the latest past order or the session, a single time
 * for as long as the component stays mounted.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { emptyStopContact, type OrderStop } from "#app/order-creation";

type Person = { name?: string | null | undefined; phone?: string | null | undefined };

type PickupContactPrefill = {
  updateStops: (edit: (stops: OrderStop[]) => OrderStop[]) => void;
  /** The latest first. */
  pastOrders: readonly { contact?: Person | undefined }[];
  session: Person | undefined;
  enabled?: boolean;
};

/** Names whoever was there last time at the pickup, else the user himself, once and only where nobody is named. */
export function usePickupContactPrefill({ updateStops, pastOrders, session, enabled = true }: PickupContactPrefill): {
  contactPrefilled: boolean;
} {
  const [contactPrefilled, setPrefilled] = useState(false);
  const prefill = useEffectEvent(() => {
    // Set before anything is looked up, so contactPrefilled says that the attempt was made, not
    // that a contact was found. Past orders and session should be there before enabled turns true,
    // as later arrivals are not tried.
    setPrefilled(true);
    const last = pastOrders[0]?.contact;
    const name = last?.name?.trim() || session?.name?.trim();
    const phone = last?.phone?.trim() || session?.phone?.trim();
    if (!name && !phone) return;
    updateStops((stops) => {
      const [pickup, ...others] = stops;
      const known = pickup?.deliveryInfo ?? emptyStopContact();
      // Checked inside the update, against the stops as they are then. Either a name or a phone
      // number is enough to leave them untouched.
      if (!pickup || known.name.trim() || known.phone.trim()) return stops;
      const deliveryInfo = { ...known, name: name || known.name, phone: phone || known.phone };
      return [{ ...pickup, deliveryInfo, hasSuggestedContact: true }, ...others];
    });
  });
  useEffect(() => {
    if (enabled && !contactPrefilled) prefill();
  }, [enabled, contactPrefilled]);
  return { contactPrefilled };
}
