/*
 * Builds a provisional person record from what a list or an order already holds, so that a view
 * has something to show while the full record loads. The lookup settles the shape: with an order
 * id the person counts as known through that order, and contact, presence and actions come out
 * empty whatever the caller passed in; name and photo are kept in both cases.
 */
import type { FleetDriver } from "#app/fleet/drivers";
import { DRIVER_ACTIONS, type FleetPersonDetail, type PersonSubjectKind } from "./person-detail";

/** A person as a list or an order names him. */
export type KnownPerson = Pick<FleetDriver, "id" | "name"> &
  Partial<
    Pick<
      FleetDriver,
      "userId" | "memberId" | "email" | "phone" | "profilePhotoUrl" | "status" | "lastSeenAt" | "location"
    >
  >;

type Lookup = { personId: string; orderId?: string | null | undefined; subjectKind: PersonSubjectKind };

/** Stands in for the record until it is there. Of people known through an order it promises nothing. */
export function placeholderPerson(person: KnownPerson, { personId, orderId, subjectKind }: Lookup): FleetPersonDetail {
  // A blank order id counts as none: "  " trims to nothing and gives "same_org", while "o1" gives
  // "assigned_via_order".
  const isThroughOrder = Boolean(orderId?.trim());
  return {
    personId,
    memberId: person.memberId ?? person.id,
    relationship: isThroughOrder ? "assigned_via_order" : "same_org",
    subjectKind,
    actions: subjectKind === "driver" && !isThroughOrder ? [...DRIVER_ACTIONS] : [],
    identity: {
      name: person.name,
      primaryRole: subjectKind,
      roles: [subjectKind],
      profilePhotoUrl: person.profilePhotoUrl ?? null,
    },
    contact: isThroughOrder
      ? { email: null, phone: null }
      : { email: person.email ?? null, phone: person.phone ?? null },
    presence: isThroughOrder
      ? { status: "offline", lastSeenAt: null, location: null }
      : {
          status: person.status ?? "offline",
          lastSeenAt: person.lastSeenAt ?? null,
          location: person.location ?? null,
        },
  };
}
