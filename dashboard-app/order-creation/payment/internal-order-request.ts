/*
 * Builds the request for an order that a fleet enters for itself, and its JSON text. The shared
 * builder makes most of the message from the draft; the intent, conversation, shipment details and
 * booking slots are then set on the result. Who does the work is settled by one helper, which
 * yields a partner's offer, an external driver, a fleet member or nothing. The upload invites ask
 * for the partner first as well, so that offer and invites agree.
 */
import { create, toJsonString } from "@bufbuild/protobuf";
import { buildExternalTmsReferenceInput } from "#app/orders";
import { carrierOfferRequest } from "#app/orders/carriers";
import {
  type CarrierEngagement,
  CarrierEngagementSchema,
  type CreateInternalOrderRequest,
  CreateInternalOrderRequestSchema,
  ExternalTmsReferenceSchema,
} from "#sdk/gen/orders/v1/order_pb";
import type { AssignmentInput } from "../rules/assignment-request";
import { normalizeCashStopIndex } from "../rules/cash-stop";
import { draftBuyPriceCents, draftCarrier } from "../rules/draft-assignee";
import { draftPodPolicy } from "../rules/draft-attachments";
import { selectedExtraLines } from "../rules/extras-selection";
import { withShipmentReference } from "../rules/goods-lines";
import { buildInternalOrderCreateRequest } from "../rules/internal-order-create";
import { buildInternalPricing } from "../rules/internal-pricing";
import { internalOrderInviteTargets, inviteDeliveryCapabilities } from "../rules/invite-targets";
import { buildOrderCrmContext } from "../rules/order-crm-context";
import type { OrderDraft } from "../rules/order-draft";
import { toFacilityBookingIntents, toRequestShipmentDetails } from "./create-order-request";
import { reviewGoodsAllocationsRequest } from "./review-allocations";

/**
 * What the draft doesn't hold. A missing `sourceConversationId` is sent as an empty string, and a
 * missing `whatsappEnabled` counts as false.
 */
type RequestTerms = {
  organizationId: string;
  locale: string;
  sourceConversationId?: string | undefined;
  /** The platform sends messages through WhatsApp. */
  whatsappEnabled?: boolean;
  /** Names the customer's own system in the reference to his tour. */
  customerShortName?: string;
};

/** The request that creates a fleet's own order, exactly as it was reviewed. */
export function internalOrderRequest(draft: OrderDraft, terms: RequestTerms): CreateInternalOrderRequest {
  const { internalQuote: quote, internalPrice } = draft;
  const stopIds = draft.stops.map(({ id }) => id);
  const externalTmsReference = buildExternalTmsReferenceInput(
    draft.externalTmsReference,
    stopIds,
    terms.customerShortName,
  );
  const proofOfDeliveryPolicyOverride = draftPodPolicy(draft);
  const crmContext = buildOrderCrmContext(draft.crmContext, draft.stops);
  // The conditional spreads leave a key out altogether where the draft has no value. The manual
  // price is tested by its type, so that a price of 0 is kept; 12.5 becomes 1250 cents. A currency
  // is passed only when there is a quote.
  const request = buildInternalOrderCreateRequest({
    routeStops: draft.stops,
    vehicleTypeId: draft.vehicleTypeId,
    contact: draft.contact,
    ...(draft.bookerContact && { bookerContact: draft.bookerContact }),
    ...(draft.driverNotes && { notes: draft.driverNotes }),
    ...(draft.internalReference && { reference: draft.internalReference }),
    scheduledTime: draft.scheduledAt,
    extras: selectedExtraLines(draft.extras),
    pricing: buildInternalPricing({
      mode: draft.internalPricingMode ?? "none",
      ...(typeof internalPrice === "number" && { manualAmountCents: Math.round(internalPrice * 100) }),
      ...(quote && { quote, inputFingerprint: quote.inputFingerprint }),
    }),
    ...(quote && { currency: quote.currency }),
    ...assignmentOf(draft, terms.organizationId),
    ...(externalTmsReference && {
      externalTmsReference: create(ExternalTmsReferenceSchema, externalTmsReference),
    }),
    ...(proofOfDeliveryPolicyOverride && { proofOfDeliveryPolicyOverride }),
    ...(draft.shipmentDetails && { shipmentDetails: draft.shipmentDetails }),
    ...(draft.vehicleSelectionSource && { vehicleSelectionSource: draft.vehicleSelectionSource }),
    ...(crmContext && { crmContext }),
    driverCollectsCash: draft.internalDriverCollectsCash === true,
    cashStopIndex: normalizeCashStopIndex(draft),
    proofOfDeliveryUploadInvites: internalPodUploadInvites(draft, terms.locale, terms.whatsappEnabled ?? false),
    documentAttachmentUploadIds: draft.internalDocumentAttachmentUploadIds ?? [],
    goodsAllocations: reviewGoodsAllocationsRequest(draft),
    ...(draft.stopDependencies && { stopDependencies: draft.stopDependencies }),
  });
  request.clientIntentId = draft.createIntentId;
  request.sourceConversationId = terms.sourceConversationId ?? "";
  // `??` falls through only on null and undefined, so an internal reference that is an empty
  // string still wins over the number in the shipment details.
  const reference = draft.internalReference ?? draft.shipmentDetails?.referenceNumber ?? "";
  const shipmentDetails = withShipmentReference(draft.shipmentDetails, reference);
  // Replaces whatever the builder made of the shipment details, now with the reference in them. It
  // has to come after the builder. The default options keep the volume and the lines that are only
  // words.
  request.shipmentDetails = shipmentDetails && toRequestShipmentDetails({ shipmentDetails });
  // Throws when a slot doesn't end after it begins, and then no request is returned.
  request.facilityBookingIntents = toFacilityBookingIntents(draft.facilityBookingIntents);
  return request;
}

export const internalOrderRequestText = (request: CreateInternalOrderRequest): string =>
  toJsonString(CreateInternalOrderRequestSchema, request);

/** Who drives, or the partner who is asked. */
function assignmentOf(
  draft: OrderDraft,
  organizationId: string,
): { assignment?: AssignmentInput; carrierOffer?: CarrierEngagement } {
  const cents = draftBuyPriceCents(draft);
  const carrier = draftCarrier(draft);
  // Asked before the mode, because a draft with a partner can still have the mode "external". The
  // offer then stands alone, with no assignment beside it. A missing price is passed as null here,
  // while the assignments below leave the field out.
  if (carrier) {
    const offer = carrierOfferRequest({ organizationId: carrier.organizationId, priceCents: cents ?? null });
    return { carrierOffer: create(CarrierEngagementSchema, offer) };
  }
  // Only undefined means that no price was agreed; 0 cents is a price and is kept.
  const agreedPriceCents = cents === undefined ? {} : { agreedPriceCents: cents };
  if (draft.internalAssignmentMode === "external") {
    // The agreed price is spread last, so it replaces a field of the same name in the assignee.
    const externalAssignee = { ...draft.internalExternalAssignee, ...agreedPriceCents };
    return { assignment: { kind: "external_driver", externalAssignee } };
  }
  const { internalDriverId, internalDriverUserId, internalDriverName, internalFleetVehicleId } = draft;
  // A driver or a vehicle alone is enough for an assignment. With neither, the driver's name, his
  // user id and the agreed price are left out too.
  if (!internalDriverId && !internalFleetVehicleId) return {};
  return {
    assignment: {
      kind: "fleet_member",
      organizationId,
      ...(internalDriverId && { memberId: internalDriverId }),
      ...(internalDriverUserId && { driverUserId: internalDriverUserId }),
      ...(internalDriverName && { snapshotName: internalDriverName }),
      ...(internalFleetVehicleId && { fleetVehicleId: internalFleetVehicleId }),
      ...agreedPriceCents,
    },
  };
}

/** Links with which drivers hand in their proof. A partner's drivers have the platform for it. */
export function internalPodUploadInvites(draft: OrderDraft, locale: string, whatsappEnabled: boolean) {
  // Comes before anything is read from the invite, so a partner's order gets no links even when
  // the draft has them enabled.
  if (draftCarrier(draft)) return [];
  // Every mode but "external" counts as fleet, an unset one included.
  const isExternal = draft.internalAssignmentMode === "external";
  // `flatMap` keeps the index in the whole route, which filtering first would lose: a pickup, a
  // loading stop and a dropoff give [1]. The pickup isn't listed, since its type isn't "stop". The
  // external assignee always counts for the capabilities if there is one, but is passed on as a
  // recipient only in external mode.
  return internalOrderInviteTargets({
    invite: draft.internalPodUploadInvite,
    capabilities: inviteDeliveryCapabilities({
      mode: isExternal ? "external" : "fleet",
      ...(draft.internalExternalAssignee && { externalAssignee: draft.internalExternalAssignee }),
      ...(draft.internalDriverUserId && { driverUserId: draft.internalDriverUserId }),
      whatsappEnabled,
    }),
    stopCount: draft.stops.length,
    loadingWaypointIndexes: draft.stops.flatMap(({ type, activity }, index) =>
      type === "stop" && activity === "load" ? [index] : [],
    ),
    ...(isExternal && draft.internalExternalAssignee && { externalAssignee: draft.internalExternalAssignee }),
    locale,
  });
}
