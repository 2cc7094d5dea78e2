/*
 * Seeds pending ways into an organization and two unfinished accounts. Invitations by email go
 * into the account tables, while the join link, the access request and the phone invite go into
 * the key-value store. Dates are counted from `now`, so nothing has expired at the time of
 * seeding. The users must exist before this runs, because the last step looks them up.
 */
import type { PhoneInvite } from "../rest/phone-invites";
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

  // A dispatcher and a driver are on their way into the fleet, two drivers have not finished their accounts.
  accounts.invitation.push({
    id: "invitation-lea-rheinland",
    organizationId: "org-rheinland",
    email: "lea.winter@trovela.example",
    role: "fleet_dispatcher",
    status: "pending",
    inviterId: "user-sabine",
    createdAt: new Date(now.getTime() - DAY_MS),
    expiresAt: new Date(now.getTime() + 13 * DAY_MS),
  });
  // Sent a day ago and open for 13 more, it has the same 14-day life as the email invitations.
  // Resending is possible from `now` on.
  const invite: PhoneInvite = {
    id: "invite-phone-rheinland",
    code: "rheinland-einladung",
    organizationId: "org-rheinland",
    phoneNumber: "+4915155501990",
    role: "driver",
    status: "pending",
    language: "de",
    deliveryChannels: ["sms"],
    createdAt: new Date(now.getTime() - DAY_MS).toISOString(),
    expiresAt: new Date(now.getTime() + 13 * DAY_MS).toISOString(),
    resendAvailableAt: now.toISOString(),
  };
  store.values.set(`phone-invite/${invite.id}`, invite);
  // The rows are found by name and the first is changed in place. A name that is not found gives
  // undefined, and its step is skipped.
  const [unverified, unfinished] = ["Tanja Seidel", "Felix Neumann"].map((name) =>
    accounts.user.find((row) => row.name === name),
  );
  if (unverified) unverified.phoneNumberVerified = false;
  if (unfinished) store.values.set(`member-setup-terms/${unfinished.id}`, true);
}
