import { type AssigneeKind, assigneeKindOfDraft, type CarrierRef } from "#app/orders/carriers";
import type { OrderDraft } from "./order-draft";

type Assigned = Pick<OrderDraft, "internalAssignmentMode" | "internalExternalAssignee" | "internalDriverId">;

/** The partner to whom a fleet's own order is offered, if it is. */
export const draftCarrier = (draft: Assigned): CarrierRef | undefined =>
  draft.internalAssignmentMode === "external" ? draft.internalExternalAssignee?.carrier : undefined;

/** Who is to drive a fleet's own order. */
export function draftAssigneeKind(draft: Assigned): AssigneeKind {
  const carrier = draftCarrier(draft);
  return assigneeKindOfDraft({
    mode: carrier ? "carrier" : (draft.internalAssignmentMode ?? "fleet"),
    carrierOrganizationId: carrier?.organizationId,
    crmAccountId: draft.internalExternalAssignee?.crmAccountId,
    driverId: draft.internalDriverId,
  });
}

/** What the fleet pays whoever drives; nothing as long as that is nobody. */
export function draftBuyPriceCents(draft: OrderDraft): number | undefined {
  const { internalFleetAgreedPrice: price } = draft;
  return typeof price === "number" && draftAssigneeKind(draft) !== "none" ? Math.round(price * 100) : undefined;
}
