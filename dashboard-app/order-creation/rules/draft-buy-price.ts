import { assigneeKindOfDraft } from "#app/orders/carriers";
import type { OrderDraft } from "./order-draft";

/** What the fleet pays whoever drives its own order; nothing as long as that is nobody. */
export function draftBuyPriceCents(draft: OrderDraft): number | undefined {
  const { internalFleetAgreedPrice: price, internalAssignmentMode: mode = "fleet" } = draft;
  const assignee = assigneeKindOfDraft({
    mode,
    crmAccountId: draft.internalExternalAssignee?.crmAccountId,
    driverId: draft.internalDriverId,
  });
  return typeof price === "number" && assignee !== "none" ? Math.round(price * 100) : undefined;
}
