import { type SeriesBlocker, seriesBlockersOfFlags } from "#app/order-detail/series";
import type { OrderDraft } from "./order-draft";

/** Why an order cannot be repeated as it stands, if it cannot. */
export function orderSeriesBlocker(draft: OrderDraft | null): SeriesBlocker | undefined {
  if (!draft) return undefined;
  const [blocker] = seriesBlockersOfFlags({
    hasAttachments: Boolean(draft.internalDocumentAttachmentUploadIds?.length),
    hasFacilityBooking: Boolean(draft.facilityBookingIntents?.length),
    externalAssignment: draft.internalAssignmentMode === "external",
    hasTmsReference: draft.externalTmsReference !== undefined,
  });
  return blocker ?? (draft.internalPodUploadInvite?.enabled ? "podInvites" : undefined);
}

/** Says in the user's language why this order cannot be repeated. */
export class SeriesBlockedError extends Error {
  override readonly name = "SeriesBlockedError";
}
