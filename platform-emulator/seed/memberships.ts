import type { SeedWorld } from "./order-builder";

const DAY_MS = 86_400_000;

/** People on their way into an organization: one is invited, one has asked through the fleet's link. */
export function seedMemberships({ store, accounts, now }: SeedWorld): void {
  accounts.invitation.push({
    id: "invitation-jana-bergmann",
    organizationId: "org-bergmann",
    email: "jana.hoffmann@trovela.example",
    role: "operator",
    status: "pending",
    inviterId: "user-karsten",
    createdAt: now,
    expiresAt: new Date(now.getTime() + 14 * DAY_MS),
  });
  store.values.set("join-link/org-rheinland", "rheinland-fahrer");
  store.values.set("access-request/request-emre", {
    id: "request-emre",
    userId: "user-emre",
    organizationId: "org-rheinland",
    source: "join_link",
    createdAt: new Date(now.getTime() - DAY_MS / 4).toISOString(),
  });
}
