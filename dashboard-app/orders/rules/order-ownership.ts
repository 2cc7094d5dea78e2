import {
  AssignmentKind,
  BookingProduct,
  type Order,
  type OrderAssignment,
  OrderOrigin,
  OrderPartyRole,
  OrderVisibility,
} from "#sdk/gen/orders/v1/order_pb";

import { isOpenEngagement } from "./offer-earnings";

type OrganizationIds = readonly (string | null | undefined)[];

export const isFleetInternalOrder = (order: Pick<Order, "origin"> | undefined): boolean =>
  order?.origin === OrderOrigin.FLEET_INTERNAL;

/** Whether a fleet settles one of its orders with the customer itself, whoever of them has entered it. */
export const isSettledByFleet = ({ origin }: Pick<Order, "origin">): boolean => origin !== OrderOrigin.MARKETPLACE;

/**
 * Whether a fleet gives an order to its drivers: its own, also those that customers have booked with it, unless the marketplace
 * finds the driver or a partner holds the order.
 */
export const isDispatchedBy = (
  order: Pick<Order, "organizationId" | "origin" | "carrierEngagement">,
  organizationId: string | undefined,
): boolean =>
  isOrderOwnedBy(order, organizationId) && isSettledByFleet(order) && !isOpenEngagement(order.carrierEngagement?.state);

/**
 * Whether a fleet's dispatchers follow an order, its tour and what happens on the road: one of their own kind, or one that a
 * customer has booked with the fleet. It may be with a partner for now.
 */
export const isFollowedByDispatch = (
  order: Pick<Order, "organizationId" | "origin"> | undefined,
  organizationId: string | undefined,
): boolean =>
  isFleetInternalOrder(order) ||
  (order !== undefined && isOrderOwnedBy(order, organizationId) && isSettledByFleet(order));

/** A special transport that carriers find on the marketplace. */
export const isMarketplaceSpecialTransport = (order: Pick<Order, "bookingProduct" | "visibility">): boolean =>
  order.bookingProduct === BookingProduct.SPECIAL_TRANSPORT && order.visibility === OrderVisibility.MARKETPLACE;

export const isOrderOwnedBy = (order: Pick<Order, "organizationId">, ...organizationIds: OrganizationIds): boolean =>
  Boolean(order.organizationId) && organizationIds.includes(order.organizationId);

/** Whether a business has booked a fleet's order, directly or before it was linked with the fleet. */
export const isOrderBookedBy = ({ parties }: Pick<Order, "parties">, organizationId: string): boolean =>
  organizationId !== "" &&
  parties.some((party) => party.role === OrderPartyRole.CUSTOMER_ORG && party.organizationId === organizationId);

export const assignmentDriverUserId = (assignment: OrderAssignment | undefined): string | undefined =>
  assignment?.driverUserId.trim() || undefined;

/** Names the person who drives, whichever way the fleet knows him. */
export function orderAssigneeKey({ assignment }: Pick<Order, "assignment">): string | undefined {
  const contact = assignment?.externalAssignee?.crmAccountId.trim();
  return (
    assignment?.memberId.trim() || assignmentDriverUserId(assignment) || (contact && `external:${contact}`) || undefined
  );
}

export function hasOrderAssignee(order: Pick<Order, "assignment">): boolean {
  const { assignment } = order;
  const isExternal = assignment?.kind === AssignmentKind.EXTERNAL_DRIVER && Boolean(assignment.externalAssignee);
  return isExternal || orderAssigneeKey(order) !== undefined;
}

/** Notes may begin with the customer's own reference: "Ref: 4711". */
export function parseReferenceNotes(text: string): { reference?: string; notes?: string } {
  const lines = text
    .split("\n")
    .map((line) => line.trim())
    .filter(Boolean);
  const references = lines.map((line) => /^ref:\s*(.+)$/i.exec(line)?.[1]);
  const position = references.findIndex(Boolean);
  const notes = lines.filter((_line, index) => index !== position).join("\n");
  return { reference: references[position], notes: notes || undefined };
}

/** The picture of a vehicle type, uploaded or packaged. */
export const vehicleTypeIconSource = (type: { iconUrl?: string; iconPath?: string }): string =>
  type.iconUrl || type.iconPath || "";

/** Whether a company drives an order, or was asked to, for somebody else. */
export function carriesForeignOrder(
  order: Pick<Order, "organizationId" | "assignment" | "marketplaceClaim" | "carrierEngagement">,
  organizationId: string | undefined,
): boolean {
  const company = organizationId?.trim();
  if (!company || order.organizationId === company) return false;
  const { assignment, marketplaceClaim: claim, carrierEngagement: engagement } = order;
  return [assignment?.organizationId, claim?.organizationId, engagement?.carrierOrganizationId].includes(company);
}
