/*
 * Shows what stands in the way of ending an organization, and carries out the three ways of ending
 * it. The plan route and the three POST routes share planOf, so what the user sees and what is
 * enforced come from the same calculation. Each POST route passes confirmed the blocker it is
 * meant for, and changes data only once that returns. Deletion removes members and the
 * organization row, retained closure removes the members alone, and a manual request only records
 * that somebody asked.
 */
import { randomUUID } from "node:crypto";
import { organizationActionSchema } from "#sdk/forms";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { type ClosureBlocker, deletionHolds } from "./deletion-holds";
import { memberOf, RestRefusal, type RestRequest, type RestRoute, route, routeWithBody } from "./rest-route";
import { closeWaysIn } from "./ways-in";

/**
 * 24 hours: 24 × 60 × 60 × 1000 milliseconds.
 */
const FRESH_SIGN_IN_MS = 86_400_000;

type ClosureRequest = { requestId: string; requestedAt: string };

/**
 * Ends organizations. One that has moved goods is closed and its books are kept; a fleet that has driven is closed by the
 * platform's staff; all others are deleted.
 */
export function organizationDeletionRoutes(backend: Backend): RestRoute[] {
  const { accounts, store, clock } = backend;

  function planOf(caller: Caller) {
    const { organizationId, organizationName, organizationType, roles } = caller;
    // Roles are stored as one comma-separated text, so "admin,owner" counts as an owner.
    const owners = accounts.member.filter(
      (member) => member.organizationId === organizationId && String(member.role).split(",").includes("owner"),
    );
    // A falsy code means that nothing holds the organization; then blocker is falsy too, and
    // canDelete depends on ownership alone.
    const { code, holdCodes } = deletionHolds({ store }, organizationId, organizationType);
    const organization = { organizationId, organizationName, organizationType };
    const isOwner = roles.includes("owner");
    return {
      ...organization,
      organizationSlug: String(accounts.organization.find(({ id }) => id === organizationId)?.slug),
      blocker: code && { code, holdCodes, ...organization },
      canDelete: isOwner && !code,
      holdCodes,
      isOwner,
      ownerCount: owners.length,
      roles,
    };
  }

  /** Checks that the caller may end this organization in this way. */
  function confirmed(
    request: Pick<RestRequest, "caller" | "person"> & { body: { organizationId: string; confirmationSlug: string } },
    blocker: ClosureBlocker | null,
  ) {
    const { body, person } = request;
    // The plan is made again at this moment, because members, holds or the open workspace may have
    // changed since the user was shown one. The checks below run in order, and the first that
    // fails decides the answer.
    const plan = planOf(memberOf(request));
    // The body names the workspace the user was looking at, the plan the one that is active now.
    // Switching in another window makes them differ.
    if (body.organizationId !== plan.organizationId) {
      throw new RestRefusal(409, "ORGANIZATION_CHANGED", "Another workspace is open by now.");
    }
    if (!plan.isOwner) throw new RestRefusal(403, "OWNER_REQUIRED", "Only an owner can delete this workspace.");
    const signedInAt = accounts.session
      .filter(({ userId }) => userId === person.userId)
      .map(({ createdAt }) => new Date(createdAt as Date).getTime());
    // The newest session counts: with sign-ins 30 hours and 2 hours ago, 2 hours pass. Without any
    // session Math.max gives -Infinity, the age becomes Infinity, and the request is refused.
    if (clock.now().getTime() - Math.max(...signedInAt) > FRESH_SIGN_IN_MS) {
      throw new RestRefusal(403, "SESSION_STEP_UP_REQUIRED", "Sign in again first.");
    }
    if (body.confirmationSlug !== plan.organizationSlug) {
      throw new RestRefusal(400, "CONFIRMATION_MISMATCH", "The confirmation does not match.");
    }
    // Deletion expects null, for instance. If a retention_hold has come up since, the codes differ
    // and nothing is deleted.
    if ((plan.blocker?.code ?? null) !== blocker) {
      throw new RestRefusal(409, "DELETION_PLAN_CHANGED", "Something has changed meanwhile. Try again.");
    }
    return plan;
  }

  /** Nobody belongs to it any more, and nobody comes in. */
  function leaveAll(userId: string, organizationId: string): void {
    accounts.member = accounts.member.filter((member) => member.organizationId !== organizationId);
    closeWaysIn(backend, userId, organizationId);
    // Sessions of all users are cleared, not just the caller's; otherwise they would still name an
    // organization they no longer belong to.
    for (const session of accounts.session) {
      if (session.activeOrganizationId === organizationId) session.activeOrganizationId = null;
    }
  }

  return [
    route("GET", "/api/users/me/organization-deletion-plan", (request) => planOf(memberOf(request))),

    routeWithBody("POST", "/api/users/me/organization-delete", organizationActionSchema, (request) => {
      // This has to come before leaveAll, since the plan reads the memberships that leaveAll
      // removes. The names for the answer are kept from it.
      const { organizationId, organizationName } = confirmed(request, null);
      leaveAll(request.person.userId, organizationId);
      accounts.organization = accounts.organization.filter(({ id }) => id !== organizationId);
      return { organizationId, organizationName, success: true };
    }),

    routeWithBody("POST", "/api/users/me/organization-retained-closure", organizationActionSchema, (request) => {
      // The organization row stays in the table here; only the memberships and ways in are ended.
      const { organizationId, organizationName } = confirmed(request, "retention_hold");
      leaveAll(request.person.userId, organizationId);
      return { organizationId, organizationName, retained: true, success: true };
    }),

    routeWithBody("POST", "/api/users/me/organization-manual-closure-request", organizationActionSchema, (request) => {
      // Nobody is removed on this path: the members keep their access, and the answer says closed:
      // false.
      const { organizationId, organizationName, holdCodes } = confirmed(request, "manual_closure_required");
      const key = `closure-request/${organizationId}`;
      const held = store.values.get(key) as ClosureRequest | undefined;
      // A repeated request keeps the first id and time, so asking twice makes one closure request
      // and the second answer has alreadyRequested set.
      const closure = held ?? { requestId: randomUUID(), requestedAt: clock.now().toISOString() };
      store.values.set(key, closure);
      const answer = { organizationId, organizationName, holdCodes, ...closure, status: "requested", success: true };
      return { ...answer, alreadyRequested: held !== undefined, closed: false };
    }),
  ];
}
