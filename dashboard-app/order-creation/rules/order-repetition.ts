import { type SeriesBlocker, seriesBlockersOfFlags, seriesLabelFromOrder } from "#app/tours/series/rules";
import type { CreateInternalOrderRequest } from "#sdk/gen/orders/v1/order_pb";
import { draftCarrier } from "./draft-assignee";
import type { OrderDraft } from "./order-draft";

/** Why an order cannot be repeated as it stands, if it cannot. */
export function orderSeriesBlocker(draft: OrderDraft | null): SeriesBlocker | undefined {
  if (!draft) return undefined;
  const isOffered = draftCarrier(draft) !== undefined;
  const [blocker] = seriesBlockersOfFlags({
    hasAttachments: Boolean(draft.internalDocumentAttachmentUploadIds?.length),
    hasFacilityBooking: Boolean(draft.facilityBookingIntents?.length),
    externalAssignment: draft.internalAssignmentMode === "external" && !isOffered,
    hasTmsReference: draft.externalTmsReference !== undefined,
  });
  if (isOffered) return blocker ?? "carrierOffer";
  return blocker ?? (draft.internalPodUploadInvite?.enabled ? "podInvites" : undefined);
}

/** Somebody wants to repeat an order that can only be placed once. */
export class SeriesBlockedError extends Error {
  override readonly name = "SeriesBlockedError";
  constructor(readonly blocker: SeriesBlocker) {
    super(`The order cannot be repeated: ${blocker}`);
  }
}

/** How a series is called unless somebody names it. */
export const suggestedSeriesLabel = (request: CreateInternalOrderRequest): string =>
  seriesLabelFromOrder(request, request.crmContext?.crmAccountDisplayName);
