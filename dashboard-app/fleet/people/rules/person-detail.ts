/*
 * Turns raw records into the one shape in which a person is shown, whether colleague, driver of an
 * order or customer of an order. Colleagues are merged from the member list and the driver's own
 * report. The two order builders first decide whether the order concerns the person asked for,
 * returning null if not, then refuse contradictory ids by throwing, and then share one helper that
 * withholds contact, presence and actions. Customers also get order figures, converted from bigint
 * with a range check.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { FleetDriver, FleetRosterMember } from "#app/fleet/drivers";
import { normalizeRoleList, PERMISSION_ROLES } from "#auth-config";
import { type FleetCustomerOrderSummary, type Order, OrderPartyRole } from "#sdk/gen/orders/v1/order_pb";

export type PersonSubjectKind = "driver" | "fleet_staff" | "person" | "customer";
export type PersonRelationship = "same_org" | "assigned_via_order";
export type PersonAction = "message" | "assign_order" | "show_on_map";

/** What somebody has ordered from the fleet so far. */
export type CustomerOrderSummary = {
  completedCount: number;
  completedRevenueCents: number;
  currency: string;
  lastOrderAt: string | null;
  totalCount: number;
};

/** A person as the drawer shows him: a colleague, or somebody who is known through an order. */
export type FleetPersonDetail = {
  actions: PersonAction[];
  contact: { email: string | null; phone: string | null };
  /**
   * Set for customers only; the other builders leave the field out.
   */
  customerOrders?: CustomerOrderSummary;
  identity: { name: string; primaryRole: string; profilePhotoUrl: string | null; roles: string[] };
  memberId: string;
  personId: string;
  presence: Pick<FleetDriver, "lastSeenAt" | "location" | "status">;
  relationship: PersonRelationship;
  subjectKind: PersonSubjectKind;
};

/**
 * One object shared by all records without a report, so it must not be changed in place.
 */
const NOTHING_HEARD: FleetPersonDetail["presence"] = { lastSeenAt: null, location: null, status: "offline" };

export const isFleetStaff = (roles: unknown): boolean =>
  normalizeRoleList(roles).some((role) => PERMISSION_ROLES.fleetControl.some((staff) => staff === role));

/**
 * Read-only and shared; whoever fills an actions field spreads it into a new array, so that
 * changing one person's actions leaves the others alone.
 */
export const DRIVER_ACTIONS: readonly PersonAction[] = ["message", "assign_order", "show_on_map"];

/** A colleague. What a driver's app tells counts more than the list of members. */
export function memberPerson(member: FleetRosterMember, driver: FleetDriver | null): FleetPersonDetail {
  const { roles } = member;
  // The driver role decides subjectKind and actions wherever it stands in the list, while
  // primaryRole is just the first role. ["fleet_dispatcher", "driver"] thus gives the kind
  // "driver" with the primary role "fleet_dispatcher".
  const isDriver = roles.includes("driver");
  // An empty driver name gives way to the member's, because of ||; email and photo use ?? and give
  // way only when null or undefined.
  return {
    actions: isDriver ? [...DRIVER_ACTIONS] : ["message"],
    contact: { email: driver?.email ?? member.email, phone: driver?.phone ?? null },
    identity: {
      name: driver?.name || member.name,
      primaryRole: roles[0] ?? (isDriver ? "driver" : "member"),
      profilePhotoUrl: driver?.profilePhotoUrl ?? member.image,
      roles,
    },
    memberId: member.id,
    personId: member.userId,
    presence: driver
      ? { lastSeenAt: driver.lastSeenAt, location: driver.location, status: driver.status }
      : NOTHING_HEARD,
    relationship: "same_org",
    subjectKind: isDriver ? "driver" : isFleetStaff(roles) ? "fleet_staff" : "person",
  };
}

/**
 * Makes blank text null, so that the ?? chains below move on to the next source: "  " gives null,
 * " Ann " gives "Ann".
 */
const trimmed = (text: string | null | undefined) => text?.trim() || null;
const partyOf = (order: Order, role: OrderPartyRole) => order.parties.find((party) => party.role === role);

/** The driver of an order, if he is the person asked for. */
export function assignedDriverPerson(order: Order, personId: string): FleetPersonDetail | null {
  const { assignment } = order;
  const memberId = trimmed(assignment?.memberId);
  const userId = trimmed(assignment?.driverUserId);
  // Missing ids are null here and can never equal the personId text, so an assignment without ids
  // matches nobody.
  if (!assignment || (personId !== memberId && personId !== userId)) return null;
  const party = partyOf(order, OrderPartyRole.DRIVER_USER);
  const partyUserId = trimmed(party?.userId);
  // Comes after the match, so that a person the order does not concern gets null and not an error.
  // The ids are compared only if both are there; without this check the name and photo of one
  // person could appear under the id of another.
  if (partyUserId && userId && partyUserId !== userId) throw new Error("Order assignment identity is inconsistent");
  // The answer may carry another personId than was asked for: "m1" with the account "u1" gives
  // personId "u1" and memberId "m1". Without an account the membership serves as both.
  return throughOrder("driver", {
    name: trimmed(party?.displayName) ?? trimmed(assignment.snapshotName) ?? "Assigned driver",
    photoUrl: trimmed(party?.avatarUrl) ?? trimmed(assignment.snapshotProfilePhotoUrl),
    memberId: memberId ?? userId ?? personId,
    personId: userId ?? memberId ?? personId,
  });
}

/** The customer of an order, if he is the person asked for. */
export function customerPerson(
  order: Order,
  summary: FleetCustomerOrderSummary | undefined,
  personId: string,
): FleetPersonDetail | null {
  // The summary decides who the customer is; without one there is no answer, even if the order
  // names a customer party.
  if (!summary || summary.customerUserId !== personId) return null;
  const party = partyOf(order, OrderPartyRole.CUSTOMER_USER);
  const partyUserId = trimmed(party?.userId);
  // A party without a user id is let through, and its name is still used; only a different id is
  // refused.
  if (partyUserId && partyUserId !== personId) throw new Error("Order customer identity is inconsistent");
  const person = throughOrder("customer", {
    name: trimmed(party?.displayName) ?? trimmed(order.customerParty?.displayName) ?? "Customer",
    photoUrl: trimmed(party?.avatarUrl) ?? trimmed(order.customerParty?.imageUrl),
    memberId: personId,
    personId,
  });
  return {
    ...person,
    customerOrders: {
      completedCount: countOf(summary.completedCount, "completed count"),
      completedRevenueCents: countOf(summary.completedRevenueCents, "completed revenue"),
      currency: trimmed(summary.currency) ?? "EUR",
      lastOrderAt: summary.lastOrderAt ? timestampDate(summary.lastOrderAt).toISOString() : null,
      totalCount: countOf(summary.totalCount, "total count"),
    },
  };
}

function countOf(value: bigint, field: string): number {
  // Number() rounds bigints beyond 2^53 - 1, but the rounded value is then no safe integer:
  // 9007199254740993n becomes 9007199254740992 and throws. Zero passes, -1n does not.
  const count = Number(value);
  if (Number.isSafeInteger(count) && count >= 0) return count;
  throw new Error(`Order customer ${field} is outside the supported range`);
}

type KnownPerson = { name: string; photoUrl: string | null; memberId: string; personId: string };

/** Of somebody in another organization an order tells the name and the picture, no more. */
function throughOrder(role: "driver" | "customer", { name, photoUrl, ...ids }: KnownPerson): FleetPersonDetail {
  // The ids are spread in as they come, so the builders above must have settled memberId and
  // personId already.
  return {
    actions: [],
    contact: { email: null, phone: null },
    identity: { name, primaryRole: role, profilePhotoUrl: photoUrl, roles: [role] },
    ...ids,
    presence: NOTHING_HEARD,
    relationship: "assigned_via_order",
    subjectKind: role,
  };
}
