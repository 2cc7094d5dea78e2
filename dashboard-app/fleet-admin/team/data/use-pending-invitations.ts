/*
 * Joins the e-mail and phone invitations of a fleet in one list, and lets an entry be sent again
 * or cancelled. Both actions branch on the kind of the entry, since e-mail goes through the auth
 * client and phones through their own calls. For e-mail the current state is read before anything
 * is sent. Once an action has settled, the refresh hook invalidates the lists it may have touched.
 * For an action left without an answer, a fresh read decides whether it took effect.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import {
  cancelPhoneMembershipInvite,
  fleetDriverInvitationsQueryKey,
  fleetDriverInvitationsQueryOptions,
  formatInviteContact,
  isRateLimitedError,
  listPhoneMembershipInvites,
  type PhoneMembershipInvite,
  resendPhoneMembershipInvite,
} from "#app/fleet/people";
import { authClient, platformNow } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { fleetGettingStartedQueryKey, hasFailedToLoad } from "#app/runtime/queries";
import { normalizeRoleList } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { invitesDriver, isLiveInvitation } from "../rules/invitations";
import {
  fleetInvitationEmailStatusesQueryOptions,
  fleetPhoneInvitationsQueryOptions,
  type InvitationEmailStatus,
  organizationEmailInvitationsQueryOptions,
  organizationInvitationsQueryKey,
  organizationMembersQueryKey,
  READ_ON_RETURN,
} from "./team-queries";

/**
 * The kind tells which further fields there are: an address with its sending times, or the whole
 * phone invite. The role stays unknown because the sources don't agree on its form, so it is
 * normalized before use.
 */
export type PendingInvitation = {
  id: string;
  contact: string;
  role: unknown;
  expiresAt: string | Date | null | undefined;
} & (
  | { kind: "email"; email: string; emailStatus: InvitationEmailStatus | undefined }
  | { kind: "phone"; invite: PhoneMembershipInvite }
);

/** Who is invited and has not answered: into the fleet, or as a driver alone. */
export function usePendingInvitations(organizationId: string | null | undefined, scope: "team" | "drivers") {
  const byEmail = useQuery({ ...organizationEmailInvitationsQueryOptions(organizationId), ...READ_ON_RETURN });
  const teamPhones = useQuery({
    ...fleetPhoneInvitationsQueryOptions(organizationId),
    ...READ_ON_RETURN,
    enabled: scope === "team",
  });
  // Hooks can't be called conditionally, so both phone queries are set up and only the one for the
  // scope is enabled.
  const driverPhones = useQuery({
    ...fleetDriverInvitationsQueryOptions(organizationId),
    ...READ_ON_RETURN,
    enabled: scope === "drivers",
  });
  // Left out of the pending and error flags below: an e-mail entry is listed without its times
  // until they arrive, or if they can't be read.
  const emailStatuses = useQuery(fleetInvitationEmailStatusesQueryOptions(organizationId));
  const byPhone = scope === "team" ? teamPhones : driverPhones;

  const now = platformNow();
  // Phone entries come first. The status is carried along for the filter alone and isn't part of
  // the declared type.
  const invitations: PendingInvitation[] = [
    ...(byPhone.data ?? []).map((invite) => ({
      kind: "phone" as const,
      id: invite.id,
      contact: invite.phoneNumber || invite.maskedPhone,
      role: invite.role,
      expiresAt: invite.expiresAt,
      status: invite.status,
      invite,
    })),
    ...(byEmail.data ?? []).map(({ id, email, role, expiresAt, status }) => ({
      kind: "email" as const,
      id,
      contact: formatInviteContact(email),
      role,
      expiresAt,
      status,
      email,
      emailStatus: emailStatuses.data?.find(({ invitationId }) => invitationId === id),
    })),
  ].filter((invitation) => isLiveInvitation(invitation, now) && (scope === "team" || invitesDriver(invitation)));

  return {
    invitations,
    isPending: byEmail.isPending || byPhone.isPending,
    isError: hasFailedToLoad(byEmail) || hasFailedToLoad(byPhone),
    // Asks again only for the two lists that this scope shows, not for the sending times.
    refetch: () => Promise.all([byEmail.refetch(), byPhone.refetch()]),
  };
}

/** Reads anew whatever tells of an organization's invitations, and who has joined by one. */
export function useRefreshInvitations(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  // Keys match by their beginning, so four of them also reach the e-mail, phone, status and
  // dispatcher count entries and the full member list.
  return () =>
    Promise.all(
      [
        organizationInvitationsQueryKey(organizationId),
        organizationMembersQueryKey(organizationId),
        fleetDriverInvitationsQueryKey(organizationId),
        fleetGettingStartedQueryKey(organizationId),
      ].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
}

type Time = PendingInvitation["expiresAt"];
/**
 * A missing time counts as 1970, so any later time is later than a missing one, while two missing
 * times, or two equal ones, give false.
 */
const isLater = (now: Time, before: Time) => new Date(now ?? 0) > new Date(before ?? 0);

/** Sends an invitation once more, or takes it back. */
export function useInvitationChange(organizationId: string) {
  const queryClient = useQueryClient();
  const t = useTranslations("fleetDrivers.toast");
  const tTeam = useTranslations("fleetManagement.team");
  const onSettled = useRefreshInvitations(organizationId);
  // The entry is gone from its list before anybody who pressed there could say so.
  const tell = (done: "inviteResent" | "inviteCancelled", failed: "inviteResendFailed" | "inviteCancelFailed") => ({
    onSuccess: () => void toast.success(t(done)),
    // A refusal for asking too often gets its own message, so that the user knows to wait.
    onError: (error: Error) => void toast.error(isRateLimitedError(error) ? tTeam("invites.tooSoon") : t(failed)),
    onSettled,
  });
  // Reads past the query cache, whereas the e-mail reader below goes through it with a stale time
  // of 0 and so renews the shared list too. Both give undefined when the id is not listed.
  const readPhone = async (id: string) => (await listPhoneMembershipInvites()).find((invite) => invite.id === id);
  const readEmail = async (id: string) => {
    const options = { ...organizationEmailInvitationsQueryOptions(organizationId), staleTime: 0 };
    return (await queryClient.fetchQuery(options)).find((sent) => sent.id === id);
  };
  const resend = useChange({
    ...tell("inviteResent", "inviteResendFailed"),
    // Gives true when a fresh read proves the resend, and undefined when it doesn't; a plain false
    // is turned into undefined.
    async ifUnanswered(invitation) {
      // An e-mail renews the invitation, a text message begins a pause.
      if (invitation.kind === "email") {
        const sent = await readEmail(invitation.id);
        // Compares with the expiry the entry had when it was pressed, so that entry must be passed
        // on unchanged.
        return (sent?.status === "pending" && isLater(sent.expiresAt, invitation.expiresAt)) || undefined;
      }
      const now = await readPhone(invitation.id);
      // One channel that hasn't failed is enough: failed and queued together count as gone out, a
      // single failed one does not. The later pause is required as well, since an earlier delivery
      // would also pass this test.
      const hasGoneOut = now?.deliveryChannels.some((channel) => now.deliveryStatus[channel] !== "failed");
      return (hasGoneOut && isLater(now?.resendAvailableAt, invitation.invite.resendAvailableAt)) || undefined;
    },
    send: async (invitation: PendingInvitation) => {
      if (invitation.kind === "phone") {
        const { queuedChannels } = await resendPhoneMembershipInvite(invitation.id);
        // Without a queued channel nothing will be delivered, so the success message must not
        // appear.
        if (queuedChannels.length === 0) throw new Error("no invitation delivery channel was queued");
        return;
      }
      // The auth service would invite somebody anew whom a colleague has uninvited.
      if ((await readEmail(invitation.id))?.status !== "pending") throw new Error("the invitation is no longer open");
      // The cast only satisfies the parameter's type; at run time the list holds whatever roles
      // the invitation has.
      const role = normalizeRoleList(invitation.role) as "driver"[];
      const { error } = await authClient.organization.inviteMember({
        email: invitation.email,
        organizationId,
        role,
        resend: true,
      });
      if (error) throw error;
    },
  });
  const cancel = useChange({
    ...tell("inviteCancelled", "inviteCancelFailed"),
    async ifUnanswered({ kind, id }) {
      // An invitation that is no longer listed has no status and counts as cancelled, as does any
      // status besides these two. Pending and accepted give undefined.
      const now = await (kind === "phone" ? readPhone(id) : readEmail(id));
      // Whoever has accepted it meanwhile is a member.
      return !["pending", "accepted"].includes(now?.status ?? "") || undefined;
    },
    movesList: ({ id }) => id,
    send: async ({ kind, id: invitationId }: PendingInvitation) => {
      if (kind === "phone") {
        await cancelPhoneMembershipInvite(invitationId);
        // Unlike the phone branch, this one needs a fresh read first.
        return;
      }
      // The auth service would take it back all the same, and leave the member in the fleet.
      if ((await readEmail(invitationId))?.status === "accepted") throw new Error("the invitation has been accepted");
      const { error } = await authClient.organization.cancelInvitation({ invitationId });
      if (error) throw error;
    },
  });
  return { resend, cancel };
}
