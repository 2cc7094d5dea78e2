import { randomUUID } from "node:crypto";
import type { Backend } from "../backend";
import { closeAccessRequest, listAccessRequests } from "./access-requests";
import { endJoinOffers } from "./driver-join-requests";
import { endJoinLink } from "./join-link";
import { listPhoneInvites } from "./phone-invites";

/** Lets somebody into an organization. Whatever else was open to him is used up with that. */
export function letIn(backend: Backend, userId: string, organizationId: string, role: string): void {
  const { accounts, clock } = backend;
  if (!accounts.member.some((row) => row.userId === userId && row.organizationId === organizationId)) {
    accounts.member.push({ id: randomUUID(), organizationId, userId, role, createdAt: clock.now() });
  }
  closeWaysIn(backend, userId, organizationId);
}

/**
 * Ends what would let somebody into an organization by himself, once he has joined or left it. One that nobody belongs to any
 * more is closed to everybody.
 */
export function closeWaysIn(backend: Backend, userId: string, organizationId: string): void {
  const { accounts } = backend;
  // Whoever has deleted his account is not there any more.
  const user = accounts.user.find((row) => row.id === userId);
  const isClosed = !accounts.member.some((row) => row.organizationId === organizationId);

  const invites = listPhoneInvites(backend).filter((invite) => invite.organizationId === organizationId);
  // He may have come by the message to a number that his account does not name.
  const cameBy = invites.filter(({ acceptedBy }) => acceptedBy === userId).map(({ phoneNumber }) => phoneNumber);
  for (const invite of invites) {
    const isHis = invite.phoneNumber === user?.phoneNumber || cameBy.includes(invite.phoneNumber);
    if (invite.status === "pending" && (isClosed || isHis)) invite.status = "cancelled";
  }
  for (const row of accounts.invitation) {
    if (row.organizationId !== organizationId || row.status !== "pending") continue;
    const isHis = user !== undefined && String(row.email).toLowerCase() === String(user.email).toLowerCase();
    if (isClosed || isHis) row.status = "canceled";
  }
  for (const request of listAccessRequests(backend)) {
    const isHis = request.userId === userId;
    if (request.organizationId === organizationId && (isClosed || isHis)) closeAccessRequest(backend, request);
  }
  if (!isClosed) return;
  endJoinLink(backend, organizationId);
  endJoinOffers(backend, organizationId);
  // Its customers would wait in vain.
  backend.store.bookingPages.delete(organizationId);
}
