/*
 * Prepares the choice of a further workspace: sorts the types on offer into groups, and tells
 * whether a workspace that the user has already bears on the one he wants. Both functions work on
 * their arguments alone.
 */
import { type OrganizationType, primaryFleetRole } from "#auth-config";
import type { AccountOrganization } from "./account-auto-selection";

export type AddWorkspaceGroup = { id: "book" | "drive"; types: readonly OrganizationType[] };

export const ADD_WORKSPACE_GROUPS: readonly AddWorkspaceGroup[] = [
  { id: "book", types: ["personal", "business"] },
  { id: "drive", types: ["driver", "fleet"] },
];

/** The groups with the types that can be added. */
export const addWorkspaceGroups = (offered: readonly OrganizationType[]): AddWorkspaceGroup[] =>
  ADD_WORKSPACE_GROUPS.map(({ id, types }) => ({ id, types: types.filter((type) => offered.includes(type)) })).filter(
    ({ types }) => types.length > 0,
  );

/** What a user should know before he adds a workspace: one that he has may already do. */
export type WorkspaceCrossing =
  { kind: "drive-in-fleet"; fleet: Pick<AccountOrganization, "id" | "name"> } | { kind: "new-fleet" };

export function resolveWorkspaceCrossing(
  type: OrganizationType,
  organizations: readonly AccountOrganization[],
): WorkspaceCrossing | null {
  // Fleets in which the user's role yields no fleet role are left out.
  const fleets = organizations.filter((entry) => entry.type === "fleet" && primaryFleetRole(entry.role));
  // An owned fleet wins; otherwise the first in the given order is taken, and with no fleet this
  // is undefined, so that adding a driver's workspace gives null.
  const fleet = fleets.find(({ role }) => primaryFleetRole(role) === "owner") ?? fleets[0];
  if (type === "driver" && fleet) return { kind: "drive-in-fleet", fleet: { id: fleet.id, name: fleet.name } };
  const drivesAlone = organizations.some((entry) => entry.type === "driver");
  return type === "fleet" && drivesAlone ? { kind: "new-fleet" } : null;
}
