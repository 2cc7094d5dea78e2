/*
 * Invites one person into a fleet, by e-mail through the auth client or by text message through
 * the phone invite call. An error, a missing id or an empty list of queued channels is thrown, so
 * the change hook sees a failure instead of a quiet success. The hook also carries a check for a
 * send without an answer, which reads the invitation list of that kind anew and compares its
 * contacts with the recipient.
 */
import { useQueryClient } from "@tanstack/react-query";
import { createPhoneMembershipInvite, isPhoneInvitableRole } from "#app/fleet/people";
import { authClient } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type FleetRole, withDriverRole } from "#auth-config";
import { fleetPhoneInvitationsQueryOptions, organizationEmailInvitationsQueryOptions } from "./team-queries";

export const TEAM_INVITE_MAX_RECIPIENTS = 25;

export type TeamInviteRecipient = {
  key: string;
  type: "email" | "phone";
  value: string;
  role: FleetRole;
  /** Drives as well, whatever his position. */
  canDrive: boolean;
};

type Invite = { organizationId: string; language: "de" | "en" };

/** Lists name only the end of a number. */
const SHOWN_DIGITS = 3;

/** The auth service has an open invitation to this address. */
export class AlreadyInvitedError extends Error {
  override readonly name = "AlreadyInvitedError";
}

/** Fails unless the invitation is really on its way. */
async function sendTeamInvitation(
  { type, value, role, canDrive }: TeamInviteRecipient,
  { organizationId, language }: Invite,
): Promise<void> {
  if (type === "email") {
    const { data, error } = await authClient.organization.inviteMember({
      email: value,
      organizationId,
      role: canDrive ? withDriverRole(role, true) : role,
    });
    // Must stand before the general check, which would turn this case into a plain Error that
    // callers can't tell apart.
    if (error?.code === "USER_IS_ALREADY_INVITED_TO_THIS_ORGANIZATION") throw new AlreadyInvitedError(error.message);
    if (error) throw new Error(error.message, { cause: error });
    if (!data?.id) throw new Error("missing invitation id");
    return;
  }
  // Stops before any request is made, and narrows the role to those the phone call accepts.
  if (!isPhoneInvitableRole(role)) throw new Error("unsupported phone invite role");
  const { queuedChannels } = await createPhoneMembershipInvite({ phone: value, role, channels: ["sms"], language });
  // The call can succeed without having queued a message, and that counts as a failure here.
  if (queuedChannels.length === 0) throw new Error("no invitation delivery channel was queued");
}

/** Invites one person, and several at once when it is called for each. */
export function useTeamInvitation(invite: Invite) {
  const queryClient = useQueryClient();
  return useChange({
    send: (recipient: TeamInviteRecipient) => sendTeamInvitation(recipient, invite),
    ifUnanswered: {
      newIn: async ({ type }) => {
        if (type === "email") {
          const byEmail = organizationEmailInvitationsQueryOptions(invite.organizationId);
          // With a stale time of 0 the cached list is not good enough: the server is asked, and
          // the answer also refreshes the shared entry.
          const sent = await queryClient.fetchQuery({ ...byEmail, staleTime: 0 });
          return sent.map(({ id, email }) => ({ id, contact: email }));
        }
        const byPhone = fleetPhoneInvitationsQueryOptions(invite.organizationId);
        const sent = await queryClient.fetchQuery({ ...byPhone, staleTime: 0 });
        return sent.map(({ id, maskedPhone }) => ({ id, contact: maskedPhone.slice(-SHOWN_DIGITS) }));
      },
      // An e-mail contact is the whole address, a phone contact only the last three digits:
      // "+491701234567" ends with "567" and so fits.
      isIt: ({ contact }, { value }) => value.toLowerCase().endsWith(contact.toLowerCase()),
    },
  });
}
