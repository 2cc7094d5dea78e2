import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { type SubcontractPlates, subcontractPlatesMessage } from "#app/dispatch/subcontractors";
import type { FleetDriver } from "#app/fleet/drivers";
import { inviteDeliveryCapabilities, toProofInvite } from "#app/order-creation";
import { carrierEngagementViewerRole, isFleetInternalOrder, isOpenEngagement, isOrderOwnedBy } from "#app/orders";
import { shows } from "#app/runtime/changes";
import { MoneySchema } from "#sdk/gen/common/v1/types_pb";
import type { AssignRequestSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type AssignInternalOrderRequestSchema,
  AssignmentKind,
  type Order,
  type OrderAssignment,
  type OrderAssignmentSchema,
} from "#sdk/gen/orders/v1/order_pb";

type Assignment = MessageInitShape<typeof OrderAssignmentSchema>;

/** In whose name an order is dispatched: a fleet's own order belongs to one of its workspaces. */
export const resolveDispatchOrganizationId = (
  order: Pick<Order, "origin" | "organizationId">,
  fallbackOrganizationId: string,
): string => (isFleetInternalOrder(order) ? order.organizationId : fallbackOrganizationId);

/** Asks the platform to choose a driver. */
export function buildAutoAssignRequest(
  { id, etag, pickup, pricingSnapshot }: Order,
  organizationId: string,
): MessageInitShape<typeof AssignRequestSchema> {
  return {
    organizationId,
    orderId: id,
    etag,
    ...(pickup && {
      pickupLocation: { latitude: pickup.latitude, longitude: pickup.longitude, address: pickup.address },
    }),
    vehicleTypeId: pricingSnapshot?.vehicleTypeId ?? "",
  };
}

/** By which call an order gets its driver: a fleet's own, one taken from the marketplace, or a partner's. */
export function assignmentCall(order: Order, organizationId: string): "internal" | "marketplace" | "private" {
  if (carrierEngagementViewerRole(order, organizationId) === "carrier") return "private";
  return isFleetInternalOrder(order) || isOrderOwnedBy(order, organizationId) ? "internal" : "marketplace";
}

const inEuros = (cents: number) => ({ amountCents: BigInt(cents), currency: "EUR" });
export const toCents = (euros: number | ""): number => Math.round(Number(euros) * 100);

export type MemberAssignment = {
  driver: Pick<FleetDriver, "id" | "memberId" | "userId">;
  organizationId: string;
  vehicleId: string;
  /** What the driver gets, where the fleet works with such prices. */
  price?: number | "";
};

export function memberAssignment(
  order: Pick<Order, "assignment">,
  { driver, organizationId, vehicleId, price }: MemberAssignment,
): Assignment {
  const cents = toCents(price ?? "");
  // A price that was agreed before has to be taken away in so many words.
  const namesPrice = price !== undefined && (cents > 0 || order.assignment?.agreedPrice !== undefined);
  return {
    kind: AssignmentKind.FLEET_MEMBER,
    memberId: driver.memberId || driver.id,
    driverUserId: driver.userId,
    organizationId,
    ...(vehicleId && { fleetVehicleId: vehicleId }),
    ...(namesPrice && { agreedPrice: inEuros(cents) }),
  };
}

/**
 * Who had an order, as a request that gives it back to him. It names his price even when he had none: the platform keeps what
 * was agreed with a driver until a call names another amount.
 */
export function assignmentBefore({ assignment }: Pick<Order, "assignment">): OrderAssignment | undefined {
  return assignment && { ...assignment, agreedPrice: assignment.agreedPrice ?? create(MoneySchema, inEuros(0)) };
}

/** Somebody who drives for the fleet without an account. */
export type ExternalDriver = {
  name: string;
  phone: string;
  email: string;
  company: string;
  /** As the fleet's directory knows him. */
  crmAccountId?: string;
  crmContactId?: string;
  plates?: SubcontractPlates;
};

export const NO_EXTERNAL_DRIVER: ExternalDriver = { name: "", phone: "", email: "", company: "" };

export const isExternalDriverComplete = ({ name, phone, email }: ExternalDriver): boolean =>
  name.trim() !== "" && (phone.trim() !== "" || email.trim() !== "");

/** The link to the order that goes out to him by every way that is known. It takes the proof of the last delivery. */
export function externalDriverInvite(
  { routeWaypoints }: Pick<Order, "routeWaypoints">,
  driver: ExternalDriver,
  locale: string,
) {
  const lastStop = routeWaypoints.at(-1);
  return toProofInvite({
    orderExecution: true,
    checkpoint: "dropoff",
    waypointIndex: lastStop?.index ?? 0,
    waypointId: lastStop?.waypointId ?? "",
    locale,
    recipientName: driver.name,
    recipientPhone: driver.phone,
    recipientEmail: driver.email,
    deliveryMethods: inviteDeliveryCapabilities({ mode: "external", externalAssignee: driver }),
  });
}

export function externalAssignment(
  order: Pick<Order, "organizationId">,
  driver: ExternalDriver,
  { organizationId, locale, price = "" }: { organizationId: string; locale: string; price?: number | "" },
): Assignment {
  const cents = toCents(price);
  const name = driver.name.trim();
  return {
    kind: AssignmentKind.EXTERNAL_DRIVER,
    organizationId: order.organizationId || organizationId,
    snapshotName: name,
    externalAssignee: {
      name,
      phone: driver.phone.trim(),
      email: driver.email.trim(),
      company: driver.company.trim(),
      crmAccountId: driver.crmAccountId ?? "",
      crmContactId: driver.crmContactId ?? "",
      ...(driver.plates && subcontractPlatesMessage(driver.plates)),
      preferredLocale: locale,
      ...(cents > 0 && { agreedPrice: inEuros(cents) }),
    },
  };
}

export type AssignRequest = Pick<
  MessageInitShape<typeof AssignInternalOrderRequestSchema>,
  "id" | "etag" | "assignment" | "carrierOffer"
>;

type Agreed = { agreedPrice?: { amountCents?: bigint } | undefined };
const hasPriceOf = (stored: Agreed | undefined, sent: Agreed) =>
  (stored?.agreedPrice?.amountCents ?? 0n) === (sent.agreedPrice?.amountCents ?? 0n);

/**
 * Whether a request has arrived: the order is with whom it has named, and for all that it has said of him. He may have had it
 * before, so the order must have changed since.
 */
export function isAssignedAs(
  { etag, assignment: stored, carrierEngagement }: Pick<Order, "etag" | "assignment" | "carrierEngagement">,
  { etag: before, assignment, carrierOffer }: AssignRequest,
): boolean {
  if (etag === before) return false;
  if (carrierOffer) {
    return (
      isOpenEngagement(carrierEngagement?.state) &&
      carrierEngagement?.carrierOrganizationId === carrierOffer.carrierOrganizationId &&
      hasPriceOf(carrierEngagement, carrierOffer)
    );
  }
  if (!stored || !assignment || stored.fleetVehicleId !== (assignment.fleetVehicleId ?? "")) return false;
  const { externalAssignee, memberId, driverUserId, agreedPrice } = assignment;
  if (externalAssignee) {
    return shows(stored.externalAssignee, externalAssignee) && hasPriceOf(stored.externalAssignee, externalAssignee);
  }
  const isSamePerson =
    stored.memberId === memberId || (stored.driverUserId !== "" && stored.driverUserId === driverUserId);
  return isSamePerson && (agreedPrice === undefined || hasPriceOf(stored, { agreedPrice }));
}
