/*
 * Decides what an order's engagement with a carrier means for the person looking at it, and builds
 * the requests that move it on. The viewer's role and the engagement's state are worked out
 * together in one helper, on which the rules for waiting, actions and attention rest. A second
 * group turns marketplace companies and connected partners into one common carrier shape. The
 * request builders do no sending; they return plain message data.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { type CarrierEngagementViewerRole, carrierEngagementViewerRole } from "#app/orders";
import { type CrmAccount, PartnerLinkStatus } from "#sdk/gen/crm/v1/crm_pb";
import {
  type AnswerCarrierOfferRequestSchema,
  type CarrierEngagement,
  type CarrierEngagementSchema,
  CarrierKind,
  CarrierOfferAnswer,
  type Order,
  CarrierEngagementState as State,
  type TransportCompany,
  TransportServiceType,
} from "#sdk/gen/orders/v1/order_pb";

export type CarrierEngagementState = "offered" | "accepted" | "driver_assigned" | "declined" | "withdrawn" | "expired";

/** Last parts of the keys `carrierEngagement.status`. */
export const CARRIER_ENGAGEMENT_STATE_LABELS: Readonly<Partial<Record<State, CarrierEngagementState>>> = Object.freeze({
  [State.OFFERED]: "offered",
  [State.ACCEPTED]: "accepted",
  [State.DRIVER_ASSIGNED]: "driver_assigned",
  [State.DECLINED]: "declined",
  [State.WITHDRAWN]: "withdrawn",
  [State.EXPIRED]: "expired",
});

/**
 * The parts of an order that these rules read, so that list entries with fewer fields can be
 * judged too.
 */
type EngagedOrder = Pick<Order, "organizationId" | "carrierEngagement" | "assignment">;
type Viewer = string | null | undefined;

/**
 * A missing engagement counts as unspecified, which has no label. It therefore gives null, as does
 * a state that the table does not know.
 */
export const carrierEngagementState = (engagement: CarrierEngagement | undefined): CarrierEngagementState | null =>
  CARRIER_ENGAGEMENT_STATE_LABELS[engagement?.state ?? State.UNSPECIFIED] ?? null;

/** Whether the order still lies with the carrier it was offered to. */
export const isOpenEngagementState = (state: CarrierEngagementState | null): boolean =>
  state === "offered" || state === "accepted" || state === "driver_assigned";

export function carrierKindOf(engagement: CarrierEngagement | undefined): "fleet" | "driver" | null {
  if (engagement?.carrierKind === CarrierKind.FLEET) return "fleet";
  return engagement?.carrierKind === CarrierKind.DRIVER ? "driver" : null;
}

/**
 * Without a role the state is withheld as well, so somebody who is no party to the engagement gets
 * null, and the rules built on this answer with "no".
 */
function engagementFor(order: EngagedOrder, viewer: Viewer) {
  const role: CarrierEngagementViewerRole | undefined = carrierEngagementViewerRole(order, viewer ?? undefined);
  return { role, state: role ? carrierEngagementState(order.carrierEngagement) : null };
}

/** What the fleet that handed an order on waits for: the carrier's answer, or its driver. */
export function contractorEngagementState(order: EngagedOrder, viewer: Viewer): "offered" | "accepted" | null {
  const { role, state } = engagementFor(order, viewer);
  // An assignment on the order ends the waiting, whatever the state still says.
  const waits = role === "contractor" && !order.assignment;
  return waits && (state === "offered" || state === "accepted") ? state : null;
}

export type CarrierEngagementActions = {
  withdraw: boolean;
  answer: boolean;
  assignDriver: boolean;
  /** An independent driver accepts with one of his vehicles. */
  requiresVehicle: boolean;
};

/**
 * The contractor may withdraw as long as it waits for an answer or a driver. The carrier's rights
 * follow the state: an offer can be answered, and after acceptance a fleet still has to assign a
 * driver, whereas an independent driver had to name a vehicle with the answer.
 */
export function carrierEngagementActions(order: EngagedOrder, viewer: Viewer): CarrierEngagementActions {
  const { role, state } = engagementFor(order, viewer);
  const kind = carrierKindOf(order.carrierEngagement);
  const isCarrier = role === "carrier";
  return {
    withdraw: contractorEngagementState(order, viewer) !== null,
    answer: isCarrier && state === "offered",
    assignDriver: isCarrier && state === "accepted" && kind === "fleet",
    requiresVehicle: isCarrier && state === "offered" && kind === "driver",
  };
}

/**
 * Whether somebody of the viewer's company should look at the order. For lists that put first what waits for the
 * reader.
 * @public
 */
export function carrierEngagementNeedsViewer(order: EngagedOrder, viewer: Viewer): boolean {
  // The two sides are measured differently: a contractor is concerned from the offer until the
  // engagement closes, a carrier just while the offer is unanswered. An accepted order thus counts
  // for the contractor but not for the carrier.
  const { role, state } = engagementFor(order, viewer);
  return role === "contractor" ? isOpenEngagementState(state) : role === "carrier" && state === "offered";
}

export type CarrierRef = { organizationId: string; name: string; slug: string; logo: string; type: "fleet" | "driver" };

/**
 * Company types that are absent here cannot be handed an order; the lookup below then gives null.
 */
const carrierTypes = new Map<TransportServiceType, CarrierRef["type"]>([
  [TransportServiceType.FLEET, "fleet"],
  [TransportServiceType.INDEPENDENT_DRIVER, "driver"],
]);

/** A company of the marketplace as somebody to hand an order to. */
export function carrierFromTransportCompany(company: TransportCompany | undefined): CarrierRef | null {
  const type = company && carrierTypes.get(company.type);
  if (!type || !company.id) return null;
  const { id: organizationId, name, slug, logo } = company;
  return { organizationId, name, slug, logo, type };
}

/** The partner's own organization on the platform, to which orders go as offers. */
export function connectedPartnerCarrier({ partnerLink }: Pick<CrmAccount, "partnerLink">): CarrierRef | null {
  // The link must be connected and also name an organization, as an offer needs an id to go to.
  if (partnerLink?.state !== PartnerLinkStatus.CONNECTED || !partnerLink.partnerOrganizationId) return null;
  const {
    partnerOrganizationId: organizationId,
    partnerName: name,
    partnerSlug: slug,
    partnerLogo: logo,
  } = partnerLink;
  // Anything other than "driver" is taken for a fleet, including an empty type.
  return { organizationId, name, slug, logo, type: partnerLink.partnerType === "driver" ? "driver" : "fleet" };
}

export function carrierOfferRequest(carrier: {
  organizationId: string;
  priceCents?: number | null;
}): MessageInitShape<typeof CarrierEngagementSchema> {
  const { organizationId: carrierOrganizationId, priceCents } = carrier;
  // Without a positive price the field is left out altogether, so an offer with no agreed price
  // differs from one at zero.
  if (!priceCents || priceCents <= 0) return { carrierOrganizationId };
  // `BigInt` throws on a fraction, so the cents are rounded first: 1999.6 becomes 2000n.
  return { carrierOrganizationId, agreedPrice: { amountCents: BigInt(Math.round(priceCents)), currency: "EUR" } };
}

export function carrierAnswerRequest(
  { id, etag }: Pick<Order, "id" | "etag">,
  answer: "accept" | "decline",
  { declineReason = "", driverVehicleId = "" }: { declineReason?: string; driverVehicleId?: string } = {},
): MessageInitShape<typeof AnswerCarrierOfferRequestSchema> {
  // Each answer carries only what belongs to it: a reason is dropped on acceptance and a vehicle
  // on refusal, even if the caller passes both.
  const accepts = answer === "accept";
  return {
    id,
    etag,
    answer: accepts ? CarrierOfferAnswer.ACCEPT : CarrierOfferAnswer.DECLINE,
    declineReason: accepts ? "" : declineReason.trim(),
    driverVehicleId: accepts ? driverVehicleId.trim() : "",
  };
}

export const carrierWithdrawRequest = ({ id, etag }: Pick<Order, "id" | "etag">) => ({ id, etag });
